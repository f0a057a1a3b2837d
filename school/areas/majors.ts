// The majors, and their classes.
import { day, lastEnrolment, picture, type Area } from '../area'
import type { Icon } from '../pictures'
import { numberOf } from './accounts'

type Major = [major_no: string, major_name: string, dept_name: string, icon: Icon, subjects: string]

const majors: Major[] = [
  ['0101', '软件技术', '信息工程系', 'codeSlash', '程序设计、数据库与软件测试'],
  ['0102', '计算机网络技术', '信息工程系', 'gitNetwork', '网络组建、系统运维与网络安全'],
  ['0103', '大数据技术', '信息工程系', 'analytics', '数据采集、分析与可视化'],
  ['0201', '会计', '经济管理系', 'calculator', '财务会计、成本核算与税务实务'],
  ['0202', '电子商务', '经济管理系', 'storefront', '网店运营、网络营销与物流管理'],
  ['0301', '音乐表演', '艺术系', 'musicalNotes', '声乐、钢琴与舞台表演'],
  ['0302', '视觉传达设计', '艺术系', 'colorPalette', '平面设计、插画与品牌设计'],
]

export default (): Area => {
  // The students with an account are in the first class of their major, in the latest enrolment year.
  const youngest = lastEnrolment()
  return {
    tables: {
      srv_tch_bscinfo_major_info: majors.map(([major_no, major_name, dept_name, icon, subjects], index) => ({
        major_no,
        major_name,
        dept_name,
        mgmt_dept_id: numberOf(dept_name),
        img_url: major_no === '0103' ? null : picture(icon),
        major_introduce: `<p>${major_name}专业学制三年，主要学习${subjects}。</p><p>第三学年在合作单位实习，毕业生可直接就业或继续深造。</p>`,
        app_view: '是',
        create_time: day(index - 400, '09:00'),
      })),

      srv_stu_class_info_basic: majors.flatMap(([major_id, major_name, dept_name]) =>
        [0, 1, 2].flatMap((age) =>
          Array.from({ length: major_id === '0101' && age === 0 ? 12 : 2 }, (_, index) => {
            const enrollment_year = youngest - age
            // A student's `class_id` refers to this `id`.
            const id = `${major_id}${age * 100 + index + 1}`
            return {
              id,
              class_no: id,
              class_name: `${age ? `${enrollment_year}级` : ''}${major_name}${index + 1}班`,
              major_id,
              major_name,
              department_id: numberOf(dept_name),
              dept_name,
              enrollment_year,
              create_time: day(-300 - age * 365 - index, '09:00'),
            }
          }),
        ),
      ),
    },
  }
}

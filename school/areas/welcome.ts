// New students' enrolment ("迎新"). 何晨 (S2007) has done nothing yet; 许诺 (S2008) lacks only a bed and travel details.
import { day, menu, Refusal, type Area, type Ask } from '../area'
import type { Row } from '../query'
import type { SchoolInfo } from '../schools'
import { newStudents } from './accounts'

const year = 6
const identityOfS2008 = '990101200708232083'

const steps = [
  ['身份核验', '其他', '图书馆前广场迎新大棚。', '出示录取通知书、身份证和报到二维码。'],
  ['缴纳学费', '缴费', '行政楼一楼财务大厅。', '已在线上缴清的同学无需到场。'],
  ['分配宿舍', '住宿', '学生公寓服务中心。', '已在线上选好床位的同学无需到场。'],
  ['领取钥匙', '其他', '各公寓楼值班室。', '扫描值班室的二维码，输入宿管老师告知的验证码。'],
  ['领取军训服装', '其他', '体育馆东门。', '按线上登记的尺码领取。'],
]

const noTrip = {
  accompanying_number: null,
  arrived: null,
  arrival_time: null,
  vehicle_type: null,
  train_no: null,
  remark: null,
}

const guide = `<h3>报到时请带上</h3><ul><li>录取通知书和身份证</li><li>一寸免冠照片四张</li><li>团组织关系材料</li></ul>
<h3>怎样到校</h3><p>报到期间，火车站、汽车站和机场设有接站点，校车每 30 分钟一班。请提前在“报到行程”中登记。</p>
<h3>家庭经济困难</h3><p>可以申请绿色通道，先入学，后缴费。</p>`

export default ({ edition, name }: SchoolInfo): Area => {
  const lastOnlineDay = edition === 'dresk' ? -1 : 20
  return {
    tables: {
      srv_stu_new_register_set: [
        { state: '新生线上迎新', start_time: day(-20, '08:00'), end_time: day(lastOnlineDay, '18:00') },
        {
          state: '新生现场报到',
          start_time: day(lastOnlineDay + 1, '08:00'),
          end_time: day(lastOnlineDay + 3, '18:00'),
          notes: guide,
        },
      ],
      srv_public_school_information_table: [
        {
          school_name: name,
          school_description: `<p>${name}创建于 1958 年，设有信息工程系、经济管理系和艺术系，在校学生八千余人。</p>
<p>学校以<b>“明德、笃学、求实、创新”</b>为校训，与一百多家单位共建实习基地。</p>`,
        },
      ],

      srv_stu_new_entrance_info_app: [
        ...['2001', '2002', '2003', '2004', '2005', '2006', '2007'].map((uid) => ({ uid, ...noTrip })),
        { uid: '2008', ...noTrip, address: '临江市望湖路18号', clothes_size: '165#', shoe_size: '37' },
      ],
      srv_public_bank_account: {
        rows: [
          {
            fk_identity_no: identityOfS2008,
            bank_category: 3,
            bank_account: '6200000000002008',
            open_bank: '临江望湖支行',
          },
        ],
      },
      srv_public_family_member: {
        rows: [
          {
            fk_identity_no: identityOfS2008,
            full_name: '沈兰',
            relationship: '母亲',
            is_urgent_contact: '1',
            occupation: '教师',
            telephone: '13900002008',
            postal_address: '临江市望湖路18号',
            create_time: day(-5, '19:30'),
          },
        ],
      },
      srv_welcome_app_perfect_verification: completeStudents,
      srv_rear_arrived_info: ['火车东站', '火车南站', '长途汽车站', '机场', '自行到校'].map(
        (arrived_place, index) => ({ arrived_no: index + 1, arrived_place }),
      ),

      srv_stu_new_register_step: steps.map(([step_name, type, postion_description, description], index) => ({
        step_serial_no: index + 1,
        step_sequence: index + 1,
        registe_year: year,
        step_name,
        type,
        postion_description,
        description,
      })),
      // The QR code of a station is "biz=new_enrol&id=" and the `id` of its row here.
      srv_stu_new_register_charge_teacher: [
        { id: 1, staff_id: 'T1006', step_id: 1, step_serial_no: 1, verification_code: '' },
        { id: 2, staff_id: 'T1005', step_id: 4, step_serial_no: 4, verification_code: '8246' },
        { id: 3, staff_id: 'T1007', step_id: 5, step_serial_no: 5, verification_code: '' },
      ],
      srv_stu_new_register_record: { rows: [], add: record },

      userMenuService: [
        menu('线上迎新', 'WelHome', 'happy', { sys_name: 'STUDENT', app_seq: 2, for: newStudents }),
        menu('修改行程', 'newEntranceInfoUpdate', 'train', {
          sys_name: 'STUDENT',
          app_seq: 321,
          for: newStudents,
        }),
      ],
    },
  }
}

/** Returns the students whose information is complete. */
function completeStudents({ school: { store } }: Ask): Row[] {
  const has = (table: string, isOwn: (row: Row) => unknown) => store.rows(table).some(isOwn)
  return store
    .rows('srv_stu_student_info_basic')
    .filter(
      ({ uid, identity_no }) =>
        has('srv_stu_new_entrance_info_app', (row) => row.uid === uid && row.address && row.clothes_size) &&
        has('srv_public_person_info_basic', (row) => row.uid === uid && row.mobile_phone) &&
        has('srv_public_bank_account', (row) => row.fk_identity_no === identity_no) &&
        has('srv_public_family_member', (row) => row.fk_identity_no === identity_no),
    )
    .map(({ uid }) => ({ uid }))
}

/** Checks who confirms a step: the staff in charge of it may do so, or the student at the step's station. */
function record(row: Row, { user, school: { store } }: Ask) {
  const isNamed = (column: string) => (other: Row) => String(other[column]) === String(row.step_id)
  const step = store.rows('srv_stu_new_register_step').find(isNamed('id'))
  if (!step) throw new Refusal('报到步骤不存在')
  const stations = store.rows('srv_stu_new_register_charge_teacher').filter(isNamed('step_id'))
  const isOwn = row.uid === user.user_number && stations.length > 0
  if (!isOwn && !stations.some(({ staff_id }) => staff_id === user.user_number))
    throw new Refusal('您不负责该报到步骤')
  row.step_no = step.step_serial_no
}

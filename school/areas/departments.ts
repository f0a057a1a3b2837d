// The department tree: two branches, their departments, and some sections of those.
import { day, menu, type Area } from '../area'
import type { Row } from '../query'
import type { School } from '../school'
import { numberOf } from './accounts'

export const departmentName = (school: School, number: unknown) =>
  school.store.rows('deptService').find(({ dept_number }) => dept_number === number)?.dept_name

type Department = [
  dept_number: string,
  dept_name: string,
  parent_number: string,
  dept_class: string,
  dept_heads: string,
]

const office = (name: string, head: string): Department => [numberOf(name), name, 'XZ', '行政处/中心', head]
const teaching = (name: string): Department => [numberOf(name), name, 'TAVROJX', '教学系/部', 'T1003']

const tree: Department[] = [
  office('信息中心', 'T1001'),
  office('后勤处', 'T1002'),
  office('教务处', 'T1003'),
  office('财务处', 'T1004'),
  office('学生处', 'T1006'),
  office('保卫处', 'T1007'),
  office('人事处', 'T1008'),
  office('商贸服务中心', 'M3001'),
  teaching('信息工程系'),
  teaching('艺术系'),
  teaching('经济管理系'),
  ['XZ', '行政部门', '', '学院', 'T1008'],
  ['TAVROJX', '教学单位', '', '学院', 'T1003'],
  ['D0201', '维修科', numberOf('后勤处'), '行政科', 'T1005'],
  ['D0202', '膳食科', numberOf('后勤处'), '行政科', 'T1002'],
  ['D0901', '软件教研室', numberOf('信息工程系'), '教研室', 'T1001'],
]

/** Returns a department and those above it, from the top down. */
function lineOf(number: string): Department[] {
  const department = tree.find(([dept_number]) => dept_number === number)
  return department ? [...lineOf(department[2]), department] : []
}

function rowOf(
  [dept_number, dept_name, parent_number, dept_class, dept_heads]: Department,
  index: number,
): Row {
  const line = lineOf(dept_number)
  return {
    dept_number,
    dept_name,
    dept_full_name: dept_name,
    parent_number,
    parent_name: line.at(-2)?.[1] ?? '学校',
    path: `/${line.map(([number]) => number).join('/')}/`,
    path_name: line.map(([, name]) => name).join(' / '),
    dept_level: String(line.length),
    is_leaf: tree.some(([, , parent]) => parent === dept_number) ? '0' : '1',
    dept_class,
    dept_type: '0',
    dept_heads,
    dept_tel: String(88886001 + index),
    app_show: dept_name === '膳食科' ? '否' : '是',
    dept_introduction: `<p>${dept_name}为全校师生服务，办公时间为工作日 8:30 至 17:30。</p>`,
    create_time: day(-400 - index, '09:00'),
  }
}

export default (): Area => ({
  tables: {
    deptService: { rows: tree.map(rowOf), people: ['dept_heads'] },
    userMenuService: [
      menu('部门介绍', 'AddressdListPage', 'business', { app_seq: 111, at: ['pelmo', 'tavro'] }),
      menu('学院部门介绍', 'deptList', 'business', { app_seq: 111, at: ['dresk'] }),
    ],
  },
})

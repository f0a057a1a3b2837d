import { eq } from '../../../backend/records'
import {
  after,
  allOf,
  generated,
  input,
  note,
  plain,
  plainList,
  select,
  text,
  user,
  yesOrNo,
} from '../../../runtime'
import DepartmentArticle from './DepartmentArticle.vue'

// All departments in one list, and the introduction of one.

const service = 'deptService'

const searched = {
  dept_full_name: input('部门全称'),
  path: input('树形路径'),
  is_leaf: select('是否叶子节点 (1：是 0:不是)', ['1', '0']),
  dept_number: input('部门编号'),
  parent_number: input('父部门编号'),
  dept_class: select('部门类别', [
    '学院',
    '行政处/中心',
    '行政科',
    '教学系/部',
    '教学基础部',
    '教研室',
    '系部办公室',
  ]),
  dept_level: select('部门级别', ['1', '2', '3']),
  dept_type: input('部门类型(0：学院 1：集团)'),
  dept_heads: user('部门负责人'),
  dept_tel: input('部门电话'),
  path_name: input('路径名'),
  app_show: yesOrNo('app显示'),
  dept_introduction: note('部门介绍'),
}
const columns = { dept_name: text(), parent_name: text(), ...searched }

export const deptList = plainList({
  title: '学院部门介绍',
  service,
  columns,
  tabs: { all: { label: '部门信息', proc_data_type: 'myall' } },
  filters: allOf(searched),
  detail: 'deptDetail',
  card: {
    head: 'dept_name',
    badge: plain('parent_name'),
    second: ['path_name'],
    foot: [after('部门负责人：', 'dept_heads'), after('联系电话：', 'dept_tel')],
  },
})

export const deptDetail = generated({
  title: '部门详情',
  main: {
    service,
    queryMethod: 'selectOne',
    conditionList: [({ params }) => eq('dept_number', params.dept_number)],
  },
  sections: [DepartmentArticle],
  group: 'fields',
  fieldInfos: [],
  actionInfos: {},
})

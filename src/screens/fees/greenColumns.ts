// An application for the green channel: its columns, and the reads that go with its screens.
import { eq } from '../../backend/records'
import {
  date,
  input,
  note,
  pictures,
  recordsOf,
  select,
  text,
  textarea,
  type LoaderInfo,
} from '../../runtime'
import type { Edition } from './greenRules'

const dictionaryTypes = {
  difficulty_level: 'baseStatus',
  repayment_method: 'payway',
  family_type: 'familyType',
  school_year: 'schoolYear',
}

const fixedLine = '(\\d{3,4}-)?\\d{7,8}'
const mobile = '1[3-9]\\d{9}'

export const columnsOf = ({ beforeMobile }: Edition) => ({
  uid: text('学生姓名'), // the user number, not the account's uid
  user_disp: text(),
  expense_project_name: text(),
  stu_no: text('学号'),
  school_year: select('学年', dictionaryTypes.school_year),
  dept_name: text('系'),
  shouldAmount: text('学费及住宿费(元)'),
  deferred_amount: input(
    '缓交金额(元)',
    {
      required: true,
      pattern: { regex: '(0|[1-9]\\d*)(\\.\\d{1,2})?', message: '请输入正确的金额，最多两位小数' },
    },
    { inputType: 'number' },
  ),
  repayment_time: date('还款时间', { required: true }),
  repayment_method: select('还款方式', dictionaryTypes.repayment_method),
  difficulty_level: select('国家助学贷款手续是否齐全', dictionaryTypes.difficulty_level),
  family_type: select('家庭户口', dictionaryTypes.family_type),
  family_population: input('家庭人口总数', { required: true, maxlength: 11 }, { inputType: 'number' }),
  average_monthly_income: input('家庭人均月收入(元)', {}, { inputType: 'number' }),
  home_income_source: textarea('收入主要来源'),
  home_address: input('家庭住址'),
  relatives_mobile: input(
    '家长联系电话',
    { pattern: { regex: `${fixedLine}|${beforeMobile}${mobile}`, message: '请输入正确的电话号码' } },
    { inputType: 'tel' },
  ),
  proc_state: text('审核状态'),
  handle_user: text('当前处理人'),
  handle_record: note('处理记录'),
  file_list: pictures('附件'),
  remark: textarea('备注'),
})

/** These reads are sent when a screen opens, but the choices on the screen come from the dictionary cache. */
export const dictionaries = Object.fromEntries(
  Object.entries(dictionaryTypes).map(([column, type]): [string, LoaderInfo] => [
    column,
    {
      service: 'srv_sys_dictionary',
      sourceType: 'dic',
      pageSize: 15,
      conditionList: [eq('type', type), eq('parent', 'root')],
    },
  ]),
)

export const students = recordsOf('srv_stu_student_info_basic', 'user_number', 'person_name')

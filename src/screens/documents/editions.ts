import type { SchoolTag } from '../../backend/deployment'
import { NewDate } from '../../backend/times'
import {
  allOf,
  date,
  finder,
  input,
  note,
  pictures,
  recordsOf,
  select,
  text,
  textarea,
  users,
} from '../../runtime'
import type { Column } from '../../runtime'

// The columns of an official document, and how each school uses them.

const templates = 'srv_oa_elec_doc_templet'
const years = Array.from({ length: 6 }, (_, back) => String(NewDate(5) - back))

/** In the order of the edit form. */
const columns = {
  title: input('公文标题', { required: true }),
  post_office: input('发文机关'),
  addressee: users('分送对象'),
  jointly_sign: users('审批人'),
  jointly_sign1: users('审批人'),
  reports_to: users('报送'),
  template_name: finder('模板名称', recordsOf(templates, 'edoc_no', 'template_name')),
  suffix: input('标题后缀'),
  category: select('类型', ['公文', '通知', '决议', '公报']),
  impt_level: select('密级', ['秘密', '机密', '绝密'], undefined, { isOptional: true }), // most are not secret
  is_receipt: select('是否需要回执', ['需要', '不需要']),
  pri_level: select('急缓', ['平急', '加急', '特级']),
  send_status: select('发送状态', ['未发送', '已发送']),
  send_time: input('发送时间'),
  file_no: pictures('公文内容'),
  issued_date: date('印发日期'),
  post_dept: input('发文部门'),
  post_name: input('发文名称'),
  post_year: select('发文年份', years),
  post_number: input('发文编号'),
  copies_no: input('份数'),
  open_way: select('公开方式', ['主动公开', '依申请公开', '不予公开']),
  copy_to: input('抄送'),
  yard_addressee: input('主送对象'),
  content: note('内容摘要'),
  user_disp: input('拟稿人'),
  draft_time: date('拟稿日期'),
  create_dept: input('创建部门'),
  telephone_no: input('联系电话', undefined, { inputType: 'tel' }),
  elec_type: select('流程类型', ['学院发文流程', '部门发文流程']),
  proc_state: text('审核状态'),
  extra_info: textarea('附加信息'),
  file_file_no: pictures('附件'),
}
type Name = keyof typeof columns

export interface Edition {
  columns: Record<Name, Column<Name>>
  /** The fields of the list, the dispatch form, the detail and the edit form. */
  filters: Name[]
  add: Name[]
  detail: Name[]
  update: Name[]
  hasPreview: boolean
  /** The forms read the list of departments, although the user types the department. */
  readsDepartments: boolean
}

const without = (names: Name[], ...unwanted: Name[]) => names.filter((name) => !unwanted.includes(name))
const all = allOf(columns)

const dresk: Edition = {
  columns,
  filters: [
    'title',
    'template_name',
    'post_office',
    'issued_date',
    'post_dept',
    'post_name',
    'post_year',
    'post_number',
    'open_way',
    'yard_addressee',
    'create_dept',
    'telephone_no',
    'elec_type',
    'extra_info',
  ],
  add: without(all, 'user_disp', 'proc_state'),
  detail: without(all, 'post_office', 'jointly_sign1', 'reports_to'),
  update: all,
  hasPreview: true,
  readsDepartments: true,
}

const tavro: Edition = {
  ...dresk,
  columns: {
    ...columns,
    copy_to: input('发至'),
    pri_level: select('急缓', ['平件', '平急', '急件', '加急', '特急', '特提']),
  },
  detail: without(
    dresk.detail,
    'suffix',
    'addressee',
    'jointly_sign',
    'impt_level',
    'create_dept',
    'elec_type',
  ),
  hasPreview: false,
}

const mandatory = (label: string) => input(label, { required: true, maxlength: 2000 }, { typingLimit: 2000 })
const heading: Name[] = ['title', 'addressee', 'copy_to', 'reports_to', 'template_name', 'post_number']
const marks: Name[] = ['suffix', 'category', 'impt_level', 'is_receipt', 'pri_level']
const sending: Name[] = ['send_status', 'send_time', 'file_no']
const pelmoForm: Name[] = [...heading, 'post_office', ...marks, ...sending]

const pelmo: Edition = {
  columns: {
    ...columns,
    title: mandatory('主题'),
    post_office: mandatory('发文机关'),
    addressee: users('收件人'),
    copy_to: users('抄送'),
    template_name: finder('模板名称', recordsOf(templates, 'template_name'), {
      star: true,
      fieldsMap4Finder: { post_office: 'post_office', suffix: 'suffix', number: 'post_number' },
    }),
    impt_level: select('重要性', ['重要', '不重要']),
    pri_level: select('优先级', ['高', '低']),
    file_no: pictures('公文附件'),
    content: note('内容'),
  },
  filters: ['title', 'template_name', 'post_office', 'post_number'],
  add: pelmoForm,
  detail: [...heading, ...marks, 'proc_state', ...sending, 'content'],
  update: [...pelmoForm, 'content'],
  hasPreview: true,
  readsDepartments: false,
}

export const editions: Record<SchoolTag, Edition> = { dresk, tavro, pelmo }

import { input, pictures, select, text, textarea, user, users } from '../../runtime'

// A request for instructions. All schools use the same table, but different columns.

const columns = {
  consult_name: input('请示名称', { required: true, maxlength: 50 }),
  description: textarea('请示描述'),

  // For requests that go directly to leaders.
  proc_state: select('请示状态', ['草稿', '待批复', '已批复']),
  impt_level: select('请示类型', ['基建', '后勤', '教学', '学生', '财务', '其他'], { required: true }),
  leader_uid: users('请示领导名称'),
  pri_level: select('紧急程度', ['紧急', '普通']),
  resume: textarea('请示简述', { required: true }),
  remark: textarea('备注'),
  file_no: pictures('附件'),

  // For requests that are decided in a process.
  request_user: user('申请人', { fieldsMap4Finder: { user_disp: 'user_disp' } }),
  user_disp: input('申请人'),
  consult_type: select('请示申请类别', ['学院', '集团'], { required: true }),
  file_pdf: pictures('请示内容'),

  leader_uid2: text('请示人员'),
}

export const request = { service: 'srv_oa_consult_request_info', columns }

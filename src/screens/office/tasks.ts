import {
  after,
  input,
  note,
  plainDetail,
  plainList,
  select,
  text,
  user,
  users,
  type ActionInfo,
} from '../../runtime'

// Tasks: a user assigns work to executors, who accept or return it.

const assignments = 'srv_oa_task_assign_record'

const columns = {
  task_name: input('任务名称'),
  task_no: input('任务编号'),
  task_category: select('任务类别', ['重点工作', '例行工作', '临时工作', '其他工作']),
  task_short_name: text('任务简称'),
  parent_id: text('上级任务名称'),
  task_level: select('任务级别', ['普通', '紧急']),
  begin_time: text('开始时间'),
  end_time: text('结束时间'),
  resume: note('简述'),
  description: note('描述'),
  report_demand: note('进展汇报要求'),
  executor_uid: users('执行人姓名'),
  accept_uid: user('验收人姓名'),
  proc_state: select('任务状态', ['草稿', '待接收', '执行中', '待验收', '完成']),
}

const family = { service: 'srv_oa_task_task_info', columns }

export const taskMgmtList = plainList({
  ...family,
  title: '任务信息',
  tabs: {
    all: { label: '全部', proc_data_type: 'all' },
    mine: { label: '我发起的', proc_data_type: 'mine' },
    toApprovedByMe: { label: '待我处理', proc_data_type: 'wait' },
  },
  filters: ['task_name', 'task_category', 'accept_uid', 'proc_state'],
  detail: 'taskMgmtDetail',
  card: {
    head: 'task_name',
    badge: 'proc_state',
    second: ['task_category', after('任务级别:', 'task_level')],
    foot: [after('发布人:', 'create_user'), after('发布时间:', 'create_time')],
  },
})

export const taskMgmtDetail = plainDetail({
  ...family,
  title: '任务信息详情',
  fields: [
    'task_name',
    'task_no',
    'task_category',
    'task_short_name',
    'parent_id',
    'task_level',
    'begin_time',
    'end_time',
    'resume',
    'description',
    'report_demand',
    'executor_uid',
    ['accept_uid', text('验收人姓名')],
  ],
  actions: { apply: decision('接受'), rejectionTask: { ...decision('退回'), look: 'outline' } },
})

/** The app only records the decision. The server then changes the state of the task. */
function decision(assign_result: string): ActionInfo<never> {
  return {
    label: assign_result,
    place: 'button',
    hidden: ({ record }) => record.proc_state !== '待接收',
    permissionService: `${assignments}_add`,
    confirm: `是否确认${assign_result}?`,
    executor: {
      service: assignments,
      queryMethod: 'commonAdd',
      enableExpr: ({ params }) => !!params.id,
      values: ({ params }) => ({ task_id: params.id, assign_result }),
    },
    // Not a `completeTip`: the server's message "添加成功" would show in its place.
    then: [({ ctrl }) => ctrl.api.presentToast('操作成功'), 'close'],
  }
}

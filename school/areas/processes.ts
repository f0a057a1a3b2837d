// Reads about running processes: progress, decision records and to-do items.
import { sameAs, valueOf, type Area, type Ask } from '../area'
import type { Row } from '../query'
import type { School } from '../school'
import { applicationOf, handlersOf, hasDecided, instanceOf, isWaitingFor, plain, stepsOf } from '../workflow'

export default (): Area => ({
  tables: {
    instances: { hidden: true, rows: [] },
    records: { hidden: true, rows: [] },
    srv_proc_instance_service: sameAs('instances'),
    srv_proc_record_service: sameAs('records'),
    srv_sys_proc_node_user: ({ school }) =>
      school.store
        .rows('instances')
        .filter(({ is_finsh }) => !is_finsh)
        .flatMap((instance) =>
          handlersOf(instance).map((user_number) => ({
            proc_instance_no: instance.proc_instance_no,
            user_number,
          })),
        ),
    srv_to_be_done_t: (ask) => [...workItems(ask), ...taskItems(ask)],
  },

  services: {
    srv_flow_chart({ query, school }) {
      const instance = instanceOf(school, valueOf(query, 'proc_instance_no'))
      if (!instance) return { data: [] }
      const { proc_name, step_no, is_finsh } = instance
      const data = stepsOf(school, proc_name).map((step) => ({ ...step, node_name: step.step_name }))
      return { data, current_step: Math.max(Number(step_no), 0), is_finsh }
    },

    // The decisions that a step allows. Without a process name there is no list, and the app uses its defaults.
    srv_sys_proc_basics({ query, school }) {
      const proc_name = valueOf(query, 'proc_name')
      if (!proc_name) return { data: [] }
      const turn_scope = stepsOf(school, proc_name).slice(1)
      return {
        data: [{ proc_name }],
        approvalType: [
          { pass: '通过', reject: '不通过' },
          { return_to_last: '返回上一步', return_to_start: '返回开始' },
          { turn: '转派', turn_scope },
        ],
      }
    },
  },
})

/** Returns the work hub's items of all processes. */
function workItems({ query, school, user }: Ask): Row[] {
  const kinds: Record<string, (instance: Row) => boolean> = {
    myToDo: (instance) => isWaitingFor(instance, user),
    myLaunch: ({ create_user }) => create_user === user.user_number,
    myApproval: ({ proc_instance_no }) => hasDecided(school, proc_instance_no, user),
  }
  const isWanted = kinds[query.proc_data_type ?? 'myToDo'] ?? (() => false)
  return school.store
    .rows('instances')
    .filter((instance) => instance === instanceOf(school, instance.proc_instance_no) && isWanted(instance))
    .flatMap((instance) => {
      const application = applicationOf(school, instance)
      return application ? [workItem(school, instance, application)] : []
    })
}

function workItem(school: School, instance: Row, application: Row): Row {
  const { proc_name, proc_template_name_ch } = instance
  const { about = '' } = school.processes.get(String(proc_name)) ?? {}
  // Not the application's own `user_disp`, which may be the contact of a repair or the holder of a reservation.
  const applicant = school.account(instance.create_user)?.user_disp
  return {
    ...instance,
    proc_name_ch: proc_template_name_ch,
    type: '审批',
    title: `（${applicant}）`,
    content: `<p>${plain(application[about])}</p><p>提交时间：${application.create_time}</p>`,
    proc_status: statusOf(school, instance, application),
    pri_level: application.pri_level ?? '',
    real_name: applicant,
  }
}

/** Returns the tasks that the work hub lists beside the processes: those of the task list's two tabs. */
function taskItems(ask: Ask): Row[] {
  const tabs: Record<string, string> = { myToDo: 'wait', myLaunch: 'mine' }
  const proc_data_type = tabs[ask.query.proc_data_type ?? 'myToDo']
  if (!proc_data_type) return []
  return ask.school.store
    .read({ ...ask, query: { serviceName: 'srv_task_select', proc_data_type } })
    .filter(({ proc_state }) => proc_state !== '草稿')
    .map((task) => ({
      proc_name: 'task',
      proc_instance_no: task.proc_instance_no,
      biz_no: task.biz_no,
      proc_name_ch: '任务',
      type: '任务',
      title: `（${task.create_user}）`,
      content: `<p>${plain(task.task_name)}</p><p>完成期限：${task.end_time}</p>`,
      proc_status: task.proc_state === '完成' ? '通过' : '待处理',
      pri_level: task.task_level === '紧急' ? '急件' : '',
      real_name: task.create_user,
      create_time: task.create_time,
    }))
}

function statusOf(school: School, { proc_instance_no, is_finsh }: Row, { proc_state }: Row): string {
  if (is_finsh) return proc_state === '完成' ? '通过' : '拒绝'
  const last = school.store.rows('records').findLast((record) => record.proc_instance_no === proc_instance_no)
  const moved: Record<string, string> = {
    turn: '转派',
    return_to_last: '返回上一步',
    return_to_start: '返回开始',
  }
  return moved[String(last?.proc_result)] ?? '待处理'
}

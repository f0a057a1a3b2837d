// The office guide, the duty services, and tasks.
import { day, menu, numbered, Refusal, type Area, type Ask } from '../area'
import type { Row } from '../query'

const guides: [info_category: string, department: string, names: string[]][] = [
  [
    '教务服务',
    '教务处',
    [
      '补办学生证',
      '开具在读证明',
      '打印成绩单',
      '申请缓考',
      '申请重修',
      '转专业',
      '休学',
      '复学',
      '学分认定',
      '更正学籍信息',
      '补办毕业证明',
      '借用教室',
    ],
  ],
  ['后勤服务', '后勤处', ['调换宿舍', '办理车辆通行证']],
  ['财务服务', '财务处', ['差旅费报销', '补开学费发票']],
]

const tasks: [
  name: string,
  category: string,
  state: string,
  publisher: string,
  executor: [string, string],
][] = [
  ['机房寒假安全检查', '重点工作', '待接收', 'T1002', ['T1001', '王老师']],
  ['整理年度设备台账', '例行工作', '待接收', 'T1004', ['T1001', '王老师']],
  ['教务系统数据迁移', '重点工作', '执行中', 'T1003', ['T1001', '王老师']],
  ['统计宿舍网络故障', '临时工作', '待接收', 'T1001', ['T1005', '孙伟']],
  ['更新门禁名单', '例行工作', '待验收', 'T1001', ['T1007', '吴强']],
  ['迎新现场网络保障', '重点工作', '完成', 'T1006', ['T1001', '王老师']],
  ['筹备信息化培训', '其他工作', '草稿', 'T1001', ['T1008', '郑洁']],
]

function isExecutor({ executor_uid }: Row, user: Row): boolean {
  const { data } = JSON.parse(String(executor_uid)) as { data: Row[] }
  return data.some(({ keyvalue }) => keyvalue === user.user_number)
}

const service = 'srv_oa_task_task_info'

function decide({ task_id, assign_result }: Row, { school, user }: Ask) {
  const task = school.store.rows(service).find(({ id }) => String(id) === String(task_id))
  if (!task || !isExecutor(task, user)) throw new Refusal('您不是该任务的执行人')
  if (task.proc_state !== '待接收') throw new Refusal(`任务状态:${task.proc_state}`)
  task.proc_state = assign_result === '接受' ? '执行中' : '草稿'
}

export default (): Area => ({
  tables: {
    srv_oa_pubinfo_office_guide_info: {
      people: ['create_user'],
      rows: guides.flatMap(([info_category, resume, names]) =>
        names.map((guide_name, index) => ({
          guide_name,
          info_category,
          resume,
          content: `<p><b>办理地点：</b>行政楼一楼${resume}窗口</p><p><b>办理流程：</b></p>
            <ol><li>填写《${guide_name}申请表》；</li><li>所在部门签署意见；</li><li>持校园卡到窗口办理。</li></ol>`,
          create_user: 'T1003',
          create_time: day(-10 - 7 * index, '10:00'),
        })),
      ),
    },
    srv_oa_pubinfo_office_guide_info_count: guides.map(([info_category, dept_name, names]) => ({
      info_category,
      dept_name,
      category_count: names.length,
    })),

    srv_oa_emergency_help_service_info: [
      { help_srv_type: '警务', help_srv_name: '校园警务室', help_srv_phone: '88880110' },
      { help_srv_type: '消防', help_srv_name: '消防值班室', help_srv_phone: '88880119' },
      { help_srv_type: '医务', help_srv_name: '校医院急诊', help_srv_phone: '88880120' },
    ],
    srv_oa_emergency_online_help_record: [],

    [service]: {
      people: ['create_user', 'accept_uid'],
      tabs: {
        mine: (task, user) => task.create_user === user.user_number,
        wait: (task, user) =>
          ['待接收', '执行中'].includes(String(task.proc_state)) && isExecutor(task, user),
      },
      rows: tasks.map(([task_name, task_category, proc_state, create_user, [keyvalue, text]], index) => ({
        task_name,
        task_no: numbered('RW', index + 1),
        task_short_name: task_name.slice(-4),
        task_category,
        task_level: index ? '普通' : '紧急',
        proc_state,
        begin_time: day(-index, '08:30'),
        end_time: day(14 - index, '17:30'),
        resume: `<p>请在期限内完成${task_name}。</p>`,
        description: '<ol><li>制定方案；</li><li>逐项落实并记录；</li><li>提交总结。</li></ol>',
        report_demand: '<p>每周五下班前汇报一次。</p>',
        executor_uid: JSON.stringify({ data: [{ keyvalue, text, query_str: text, type: 'user' }] }),
        accept_uid: create_user,
        create_user,
        create_time: day(-1 - index, '09:00'),
      })),
    },
    // The work hub opens an item by `proc_instance_no` and `biz_no`. For a task, both are its number.
    srv_task: (ask) =>
      ask.school.store
        .read({ ...ask, query: { serviceName: service, proc_data_type: ask.query.proc_data_type } })
        .map((task) => ({ ...task, proc_instance_no: task.task_no, biz_no: task.task_no })),
    srv_oa_task_assign_record: { rows: [], add: decide },

    userMenuService: [
      menu('办事指南', 'officeGuideType', 'compass', { app_seq: 113, at: ['pelmo', 'dresk'] }),
      menu('办事分类', 'officeGuideBoxList', 'compass', { app_seq: 113, at: ['tavro'] }),
      menu('一键求救', 'HelpPage', 'medkit', { app_seq: 115 }),
      menu('任务信息', 'taskMgmtList', 'checkbox', { app_seq: 116, for: 'staff' }),
    ],
  },
  rights: { srv_oa_task_assign_record_add: (user) => user.user_type !== '2' },
})

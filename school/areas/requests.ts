// Requests for instructions. At tavro they run through processes; elsewhere they go straight to leaders.
import { day, menu, numbered, picture, Refusal, userList, type Area, type Ask, type Table } from '../area'
import { isStaff } from '../owners'
import type { Row } from '../query'
import type { School } from '../school'
import type { SchoolInfo } from '../schools'

const requests = 'srv_oa_consult_request_info'
const replies = 'srv_oa_consult_reply_info'
const deliveries = 'srv_sys_public_receive_user'

const isLeader = (user: Row) => ['T1002', 'T1003', 'T1004'].includes(String(user.user_number))
const place = { sys_name: 'OA', app_seq: 140, for: 'staff' } as const

export default ({ edition }: SchoolInfo): Area => {
  const own = edition === 'tavro' ? byProcess() : toLeaders(edition)
  return {
    ...own,
    tables: {
      [replies]: { rows: [], check: checkLeader, add: takeReply },
      srv_qvfile_service: [{ file_no: 'F-request', src_name: '方案.png', fileurl: picture('documentText') }],
      ...own.tables,
    },
    rights: {
      [`${requests}_add`]: isStaff,
      [`${replies}_add`]: isLeader,
      srv_oa_college_consult_request_info_add: isStaff,
    },
  }
}

function toLeaders(edition: string): Area {
  const rows = [
    [
      'T1001',
      '关于更换核心交换机的请示',
      '基建',
      '紧急',
      '待批复',
      '核心交换机已运行八年，本月两次中断。',
      -1,
    ],
    ['T1001', '关于增开夜间校车的请示', '后勤', '普通', '已批复', '晚课结束后东校区没有校车。', -8],
    ['T1001', '关于机房空调维保的请示', '后勤', '普通', '草稿', '维保合同年底到期。', -12],
  ].map(([create_user, consult_name, impt_level, pri_level, proc_state, description, days], index) => ({
    ...{ create_user, consult_name, impt_level, pri_level, proc_state, description },
    leader_uid: userList(['T1002', '李四']),
    leader_uid2: '李四',
    id: index + 1,
    consult_no: numbered('QS', index + 1),
    resume: `<p>${description}</p><p><b>妥否，请批示。</b></p>`,
    file_no: index ? null : 'F-request',
    create_time: day(Number(days), '09:40'),
  }))
  const reply = { request_id: 2, reply_state: '已处理' }

  return {
    tables: {
      [requests]: { ...requestTable(rows), tabs: { wait: isOpenFor, processed: isHandledBy } },
      [replies]: {
        check: checkLeader,
        add: takeReply,
        rows: [
          {
            reply_type: '转交',
            reply_opinion: '请财务处核算费用。',
            leader_uid: 'T1004',
            leader_uid2: '李四',
          },
          { reply_type: '提交请示', leader_uid: 'T1004', leader_uid2: '赵敏' },
          { reply_type: '同意', reply_opinion: '费用从后勤经费列支。', leader_uid2: '赵敏' },
        ].map((row, hour) => ({ ...reply, ...row, create_time: day(-7, `1${hour}:00`) })),
      },
      [deliveries]: [
        { request_id: 1, user_number: 'T1002', biz_status: '未处理' },
        { request_id: 2, user_number: 'T1002', biz_status: '已处理' },
        { request_id: 2, user_number: 'T1004', biz_status: '已处理' },
      ],
      srv_send_info_to_user: {
        rows: [],
        check({ request_id }, { school, user }) {
          const request = school.store.rows(requests).find(({ id }) => String(id) === String(request_id))
          if (request?.create_user !== user.user_number) throw new Refusal('只能提交自己的请示')
        },
        add({ request_id, leader_uid }, ask) {
          for (const { keyvalue } of usersIn(leader_uid)) deliver(request_id, keyvalue, ask)
        },
      },
      userMenuService: [menu('请示管理', `${edition}RequestList`, 'chatboxEllipses', place)],
    },
  }
}

function byProcess(): Area {
  const states = ['部门负责人意见', '分管领导批示', '完成', '拒绝', '待提交']
  const applied = (index: number) => ({
    create_user: index % 2 ? 'T1005' : 'T1001',
    proc_state: states[index],
    create_time: day(-1 - 3 * index, '09:40'),
  })
  const subjects = ['更换核心交换机', '增开夜间校车', '举办信息技术大赛', '购置公务用车', '机房空调维保']

  return {
    tables: {
      [requests]: requestTable(
        subjects.map((subject, index) => ({
          ...applied(index),
          consult_no: numbered('QS', index + 1),
          consult_name: `关于${subject}的请示`,
          consult_type: index % 2 ? '集团' : '学院',
          request_user: applied(index).create_user,
          description: `拟${subject}，方案见附件。妥否，请批示。`,
          file_pdf: 'F-request',
          user_d2: index === 1 ? userList(['T1004', '赵敏'], ['T1007', '吴强']) : null,
        })),
      ),
      srv_oa_college_consult_request_info: {
        people: ['borrow_user'],
        rows: subjects.map((borrow_reason, index) => ({
          ...applied(index),
          borrow_reason,
          borrow_user: applied(index).create_user,
          borrow_dept: index % 2 ? '后勤处' : '信息中心',
          borrow_time: day(-3 * index, '09:00'),
          borrow_type: index === 2 ? '活动举办' : '其他',
          consult_type: index === 2 ? '活动举办' : '其他',
          borrow_amount: String(1500 * (index + 1)),
        })),
      },
      userMenuService: [
        menu('请示', 'requestInfoList', 'chatboxEllipses', place),
        menu('请示新增', 'requestInfoAdd', 'create', place),
        menu('学院请示', 'collegeRequestInfoList', 'chatbox', place),
        menu('学院请示新增', 'collegeRequestInfoAdd', 'addCircle', place),
      ],
    },
    processes: {
      'proc-oa-consult-request-info': {
        title: '请示',
        about: 'consult_name',
        reasons: { 待提交: '请补充预算明细', 拒绝: '本年度没有这项预算' },
        steps: { 4: '部门负责人意见', 5: '分管领导批示', 6: '办公室分办' },
      },
      'proc-oa-college-consult-request-info': {
        title: '学院请示',
        about: 'borrow_reason',
        reasons: { 待提交: '请补充预算明细', 拒绝: '本年度没有这项预算' },
        steps: {
          4: '部门负责人意见',
          5: '分管领导批示',
          7: '财务处意见',
          8: '院长批示',
          12: '办公室分办',
          13: '承办部门落实',
        },
      },
    },
  }
}

function requestTable(rows: Row[]): Table {
  return {
    rows,
    people: ['create_user'],
    // Without a process, the leaders' phones settle a request, and its author may submit a draft.
    update(request, { proc_state = request.proc_state }, { school, user }) {
      const isSettled = proc_state === '已批复' && mayReply(request, user, school)
      const isSubmitted =
        proc_state === '待批复' && request.proc_state !== '已批复' && request.create_user === user.user_number
      if (proc_state !== request.proc_state && (request.proc_instance_no || !(isSettled || isSubmitted)))
        throw new Refusal('您没有批复该请示的权限')
    },
    add(row) {
      if (!row.proc_instance_no && !['草稿', '待批复'].includes(String(row.proc_state)))
        throw new Refusal('新请示只能是草稿或待批复')
      row.consult_no = numbered('QS', row.id)
      row.leader_uid2 = usersIn(row.leader_uid)
        .map(({ text }) => text)
        .join(';')
    },
  }
}

function checkLeader(reply: Row, { school, user }: Ask) {
  const request = school.store.rows(requests).find(({ id }) => String(id) === String(reply.request_id))
  if (request && !mayReply(request, user, school)) throw new Refusal('您没有批复该请示的权限')
}

/**
 * Runs before a reply is added. "提交请示" forwards the request to the next leader. Any other reply is a leader's answer,
 * and closes the open row of that leader.
 */
function takeReply(row: Row, ask: Ask) {
  const { store } = ask.school
  const request = store.rows(requests).find(({ id }) => String(id) === String(row.request_id))
  if (!request) throw new Refusal('请示不存在')
  if (request.proc_state === '已批复') throw new Refusal('该请示已批复')
  if (row.reply_type === '提交请示') return deliver(row.request_id, row.leader_uid, ask)

  for (const open of store.rows(replies)) {
    const isOwn = open.request_id === row.request_id && open.leader_uid === ask.user.user_number
    if (isOwn && open.reply_type === '提交请示') open.reply_state = '已处理'
  }
}

/** Delivers a request to a leader. The row has no `fk_id`, unlike those of notices in the same table. */
function deliver(request_id: unknown, user_number: unknown, ask: Ask) {
  ask.school.store.add(deliveries, { request_id, user_number, biz_status: '未处理' }, ask)
}

/** Returns whether the request was sent to this leader. Authors can also choose themselves, but not approve their own. */
function mayReply(request: Row, user: Row, school: School): boolean {
  const isOwn = request.create_user === user.user_number
  return isLeader(user) && !isOwn && !!latestDelivery(request, user, school)
}

function latestDelivery(request: Row, user: Row, { store }: School): Row | undefined {
  return store
    .rows(deliveries)
    .findLast(({ request_id, user_number }) => request_id === request.id && user_number === user.user_number)
}

function isOpenFor(request: Row, user: Row, school: School): boolean {
  return request.proc_state === '待批复' && latestDelivery(request, user, school)?.biz_status === '未处理'
}

function isHandledBy(request: Row, user: Row, school: School): boolean {
  return latestDelivery(request, user, school)?.biz_status === '已处理'
}

function usersIn(userList: unknown): Row[] {
  return userList ? JSON.parse(String(userList)).data : []
}

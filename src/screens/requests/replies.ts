import { asc, desc, eq } from '../../backend/records'
import {
  after,
  hidden,
  input,
  people,
  plain,
  plainAdd,
  plainDetail,
  plainList,
  recordsOf,
  rows,
  select,
  text,
  textarea,
  user,
} from '../../runtime'
import { replyWrites } from './replyWrites'
import { request } from './request'
import RequestCard from './RequestCard.vue'
import { resumeFollowUps, withFollowUp } from './followUp'

// The replies of leaders to a request: they agree, refuse, or forward it to another leader.

const columns = {
  request_id: text(),
  reply_type_type: select('批复类型', ['拒绝', '转交', '同意'], { required: true }),
  leader_uid: user('转交人姓名', {
    rules: { required: true },
    fieldsMap4Finder: { user_disp: 'leader_disp' },
  }),
  leader_disp: text(), // only on the form: the name of the picked leader
  leader_uid2: text('转交人姓名2'),
  reply_state: text('批复状态'),
  reply_type: text('批复意见'),
  reply_opinion: textarea('批复说明'),
  remark: textarea('备注'),
}
const reply = { service: 'srv_oa_consult_reply_info', columns }

const requests = recordsOf(request.service, 'id', 'consult_name')

export const replyList = plainList({
  ...request,
  title: '批复信息',
  where: [({ params }) => eq('id', params.id)],
  card: RequestCard,
  tabs: {
    all: { label: '基本信息', callbackJs: resumeFollowUps },
    mine: {
      label: '批复记录',
      rows: rows({
        ...reply,
        where: [({ params }) => eq('request_id', params.id)],
        orders: [asc('create_time')],
        detail: 'replyDetail',
        card: {
          head: 'reply_type',
          badge: plain('reply_state'),
          lines: [({ reply_opinion }) => reply_opinion],
          foot: [after('批复人:', 'leader_uid2'), after('批复时间:', 'create_time')],
        },
      }),
    },
  },
  readsAllTabs: true,
  sections: ['rows', 'buttons'],
  actions: {
    all: { invocation: ({ ctrl }) => ctrl.showTab('all') },
    mine: { invocation: ({ ctrl }) => ctrl.showTab('mine') },
    add: {
      label: '批复',
      place: 'button',
      // A request with a process is decided there: a reply would overwrite its state while the process still waits.
      hidden: ({ ctrl }) => {
        const [request] = ctrl.lists.all!.rows
        return (
          ctrl.listName !== 'all' || !request || request.proc_state === '已批复' || !!request.proc_instance_no
        )
      },
      // Waits for the current state: the request may have a reply by now, and a second one would be stored too.
      disableExpr: ({ ctrl }) => ctrl.lists.all!.isStale || ctrl.lists.all!.status !== 'list',
      link: { url: 'replyAdd', paramsMap: ({ params }) => ({ id: params.id }) },
    },
  },
})

const followUp = withFollowUp('批复成功', ({ ctrl, params, user }) => {
  const { reply_type_type, leader_uid, leader_uid2, leader_disp } = ctrl.record
  const { user_number } = user
  return { request_id: params.id, user_number, reply_type_type, leader_uid, leader_uid2, leader_disp }
})

export const replyAdd = plainAdd({
  ...reply,
  title: '请示批复',
  fields: [
    'reply_type_type',
    ['leader_uid', { hidden: ({ record }) => record.reply_type_type !== '转交' }],
    ['reply_opinion', input('批复意见')],
    ['leader_uid2', hidden],
    ['leader_disp', hidden],
  ],
  prefill: { leader_uid2: ({ user }) => user.user_disp },
  lookups: { request_id: requests },
  apply: '批复',
  actions: {
    apply: {
      // The follow-up writes need the id of the request and the user number.
      disableExpr: ({ params, user }) => !params.id || !user.user_number,
      ...followUp,
      executor: {
        ...followUp.executor,
        valueList: [],
        values: ({ params, record }) => replyWrites(params.id, record).apply!,
      },
    },
  },
})

export const replyDetail = plainDetail({
  ...reply,
  title: '请示批复详情',
  main: { orders: [desc('create_time')] },
  lookups: { leader_uid: people, request_id: requests },
  fields: ['leader_uid2', 'reply_state', 'reply_type', 'reply_opinion', 'remark'],
})

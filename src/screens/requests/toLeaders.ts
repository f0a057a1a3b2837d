import { traceOf } from '../../backend/finding'
import { after, hidden, plainAdd, plainList, type Rules } from '../../runtime'
import { request } from './request'
import { resumeFollowUps, withFollowUp } from './followUp'

// Requests that go directly to the leaders that the author picks, without a process. Leaders reply in `replyList`.

export const pelmoRequestList = requestList('pelmoRequestAdd')
export const dreskRequestList = requestList('dreskRequestAdd')

function requestList(add: string) {
  return plainList({
    ...request,
    title: '请示管理',
    add,
    detail: 'replyList',
    callbackJs: resumeFollowUps,
    tabs: {
      all: { label: '全部', proc_data_type: 'myall' },
      mine: { label: '我的请示', proc_data_type: 'mine' },
      tomy: { label: '待我处理', proc_data_type: 'wait' },
      tobymy: { label: '我已处理', proc_data_type: 'processed' },
    },
    filters: ['consult_name', 'proc_state', 'impt_level', 'pri_level'],
    card: {
      head: 'consult_name',
      badge: 'proc_state',
      second: ['description'],
      foot: [after('申请人：', 'create_user'), after('申请时间：', 'create_time')],
    },
  })
}

export const pelmoRequestAdd = requestAdd({ required: true })
export const dreskRequestAdd = requestAdd()

function requestAdd(urgency?: Rules) {
  return plainAdd({
    ...request,
    title: '请示新增',
    fields: [
      ['proc_state', hidden],
      'consult_name',
      'impt_level',
      'leader_uid',
      ['pri_level', { rules: urgency }],
      'resume',
      'description',
      'remark',
      'file_no',
    ],
    prefill: { proc_state: '待批复' },
    actions: {
      apply: withFollowUp('提交成功', ({ ctrl: { record } }) => ({
        ...traceOf({ consult_name: record.consult_name }),
        leader_uid: record.leader_uid,
      })),
    },
  })
}

import {
  after,
  hidden,
  people,
  processAdd,
  processAndRecord,
  processDetail,
  processList,
} from '../../runtime'
import { request } from './request'

// Requests that are decided in a process. Its approvers also name the people who carry them out.

export const requestInfoList = processList({
  ...request,
  title: '请示',
  detail: 'requestInfoDetail',
  filters: [['request_user', hidden], 'user_disp', 'consult_type'],
  card: {
    head: 'consult_name',
    foot: [after('请示人:', 'user_disp'), after('请示时间:', 'create_time')],
  },
})

export const requestInfoAdd = processAdd({
  ...request,
  title: '请示新增',
  process: 'proc-oa-consult-request-info',
  fields: ['consult_name', 'request_user', ['user_disp', hidden], 'consult_type', 'description', 'file_pdf'],
  prefill: { request_user: ({ user }) => user, user_disp: ({ user }) => user.user_disp },
})

export const requestInfoDetail = processDetail({
  ...request,
  title: '请示详情',
  key: 'id',
  lookups: { request_user: people },
  fields: ['consult_name', 'user_disp', 'consult_type', 'description', 'file_pdf'],
  approvalPage: 'ApprovalRequestInfoPage',
  approval: processAndRecord,
})

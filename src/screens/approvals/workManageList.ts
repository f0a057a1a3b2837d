import { input, plainList, reset } from '../../runtime'
import { openProcess } from './openProcess'
import WorkCard from './WorkCard.vue'

/** The work hub: the user's to-do items and own applications, across all processes. */
export const workManageList = plainList({
  title: '工作管理',
  service: 'srv_to_be_done_t',
  columns: {
    proc_name_ch: input('流程类型'),
    proc_status: input('状态'),
    type: input('类型'),
  },
  filters: ['proc_name_ch', 'proc_status', 'type'],
  card: WorkCard,
  detail: ({ ctrl, item }) => openProcess(ctrl, item),
  noItems: '没有数据',
  queryMethod: 'selectByUser',
  tabs: {
    myToDo: { label: '我的待办', proc_data_type: 'myToDo' },
    myLaunch: { label: '我的发起', proc_data_type: 'myLaunch' },
  },
  startTab: 'myToDo',
  actions: { reset },
})

import {
  after,
  allOf,
  dictionaryEntries,
  peopleOnDemand,
  processAdd,
  processAndRecord,
  processDetail,
  processList,
  reset,
} from '../../runtime'
import { columnsWith, needs, needType, type Labels, type Name } from './columns'

// Applications to receive a visiting group, in the editions of three schools.

interface Edition extends Labels {
  /** The prefix of the screen names. */
  tag: string
  isApplicantPrefilled: boolean
  notOnForm: Name[]
}

const pelmo: Edition = {
  tag: 'pelmo',
  host: '接待负责人',
  phone: '负责人联系方式',
  isHostChecked: true,
  isApplicantPrefilled: true,
  notOnForm: ['proc_state'],
}
const tavro: Edition = {
  ...pelmo,
  tag: 'tavro',
  host: '接待工作人员',
  phone: '联系电话',
  isHostChecked: false,
  notOnForm: ['invest_before', 'invest_leave'],
}
const dresk: Edition = { ...pelmo, tag: 'dersk', isApplicantPrefilled: false } // its menu has the misspelt name

export const [pelmoVisitingApplyList, pelmoVisitingApplyAdd, pelmoVisitingApplyDetail] = screensOf(pelmo)
export const [tavroVisitingApplyList, tavroVisitingApplyAdd, tavroVisitingApplyDetail] = screensOf(tavro)
export const [derskVisitingApplyList, derskVisitingApplyAdd, derskVisitingApplyDetail] = screensOf(dresk)

function screensOf(edition: Edition) {
  const columns = columnsWith(edition)
  const family = { service: 'srv_oa_reception_ofc_rcpt_apply', columns }
  const allBut = (...unwanted: Name[]) => allOf(columns).filter((name) => !unwanted.includes(name))

  const list = processList({
    ...family,
    title: '公务接待',
    add: `${edition.tag}VisitingApplyAdd`,
    detail: `${edition.tag}VisitingApplyDetail`,
    filters: [
      'apply_no',
      'apply_name',
      ['apply_user', peopleOnDemand],
      'guest_unit',
      'team_leader_name',
      'team_leader_position',
      'visitor_count',
      'vehicle_arrange',
      'arrival_time',
      'stay_time',
      [
        'rcpt_dept_id',
        { editor: 'input', dispLoader: undefined, filter: { colName: 'dept_name', ruleType: '[like]' } },
      ],
      ['recepter', peopleOnDemand],
      'recepter_phone',
    ],
    actions: { reset },
    card: {
      head: 'apply_name',
      second: [after('接待部门:', 'dept_name')],
      foot: [after('申请人:', 'auser')],
    },
  })

  const add = processAdd({
    ...family,
    title: '公务接待新增',
    process: 'proc-oa-reception-ofc-rcpt-apply',
    fields: allBut('apply_no', 'auser', 'dept_name', 'rece', ...edition.notOnForm),
    prefill: edition.isApplicantPrefilled ? { apply_user: ({ user }) => user } : undefined,
    lookups: Object.fromEntries(allOf(needs).map((need) => [need, dictionaryEntries(needType)])),
  })

  const read = processDetail({
    ...family,
    title: '公务接待详情',
    fields: allBut('apply_no', 'apply_user', 'rcpt_dept_id', 'recepter', 'proc_state'),
    approval: processAndRecord,
  })

  return [list, add, read] as const
}

import {
  checked,
  datetime,
  dictionaryEntries,
  fromTo,
  hidden,
  input,
  people,
  peopleOnDemand,
  processAdd,
  processDetail,
  processList,
  processUpdate,
  readonly,
  reset,
  select,
  textarea,
  user,
} from '../../runtime'
import type { Column, LoaderInfo } from '../../runtime'
import {
  applicantColumns,
  applicantLookups,
  applicantNames,
  cardOf,
  editedApplicant,
  prefill,
  requiredWith,
  type School,
} from './shared'

// Applications to show a text on one of the school's LED screens.

interface Edition {
  location: Column<never>
  times: Pick<Column<never>, 'star' | 'rules'>
  /** The fields for the place of the LED screen. */
  place: ('location' | 'type')[]
  lookups?: Record<string, LoaderInfo>
  /** How a new application shows its applicant. By default it shows the name. */
  applicants?: LoaderInfo
  hasReset?: true
}

const requiredTimes = { rules: { required: true } }

const editions: Record<School, Edition> = {
  Pelmo: {
    location: input('发布地点', { required: true, maxlength: 50 }),
    times: { star: true }, // this school accepts applications without the times
    place: ['location'],
    applicants: { ...people, valueList: ['user_number'] },
  },
  Tavro: {
    location: select('发布地点', 'ledLocation', requiredWith(' 发布地点: 必须选择')),
    times: requiredTimes,
    place: ['location', 'type'],
    lookups: { location: dictionaryEntries('ledLocation'), type: dictionaryEntries('ledType') },
    hasReset: true,
  },
  Dresk: {
    location: select('发布地点', ['1号教学楼', '2号教学楼']),
    times: requiredTimes,
    place: ['location'],
    hasReset: true,
  },
}

export const [ledApplyListPelmo, ledApplyAddPelmo, ledApplyDetailPelmo, ledApplyUpdatePelmo] =
  screensOf('Pelmo')
export const [ledApplyListTavro, ledApplyAddTavro, ledApplyDetailTavro, ledApplyUpdateTavro] =
  screensOf('Tavro')
export const [ledApplyListDresk, ledApplyAddDresk, ledApplyDetailDresk, ledApplyUpdateDresk] =
  screensOf('Dresk')

function screensOf(school: School) {
  const { location, times, place, lookups, applicants = people, hasReset } = editions[school]
  const columns = {
    ...applicantColumns,
    applicant_phone: input('联系方式', { required: true, maxlength: 20 }, { inputType: 'tel' }),
    location,
    type: select('类型', 'ledType', { required: true }),
    begin_time: datetime('发布开始时间', undefined, times),
    end_time: datetime('发布结束时间', undefined, { ...times, notBefore: 'begin_time' }),
    play_content: textarea('播放内容'),
    play_requirements: textarea('播放要求', requiredWith(' 播放要求: 必须输入')),
    remark: textarea('备注'),
    create_user: user('创建者', peopleOnDemand),
    create_time: datetime('创建时间'),
  }
  const family = { service: 'srv_oa_publicity_led_apply', columns, process: 'proc-oa-publicity-led-apply' }
  const showing = ['applicant_phone', ...place, 'begin_time', 'end_time'] as const

  const list = processList({
    ...family,
    title: 'LED宣传申请',
    add: `ledApplyAdd${school}`,
    detail: `ledApplyDetail${school}`,
    filters: ['applicant_id', 'applicant_phone', ...fromTo('begin_time', 'end_time')],
    card: cardOf('location', 'play_content'),
  })

  const add = processAdd({
    ...family,
    title: 'LED宣传申请新增',
    fields: [
      ['applicant_id', readonly, { dispLoader: applicants }],
      ['dept_name', readonly],
      ['apply_dept_id', hidden, checked, { rules: { required: true, maxlength: 20 } }],
      ...showing,
      'play_content',
      'play_requirements',
      'remark',
    ],
    prefill,
    lookups: { ...applicantLookups, ...lookups },
  })

  const read = processDetail({
    ...family,
    title: 'LED宣传申请详情',
    update: `ledApplyUpdate${school}`,
    fields: [...applicantNames, ...showing, 'play_content', 'play_requirements', 'remark'],
    approval: () => ({ approval_turn_isshow: 'no' }),
  })

  const update = processUpdate({
    ...family,
    title: 'LED宣传编辑',
    fields: [
      ...editedApplicant,
      ...showing,
      'play_content',
      'play_requirements',
      'remark',
      ['create_user', readonly],
      ['create_time', readonly],
    ],
    actions: hasReset && { reset: { ...reset, place: 'button', seq: -1 } },
  })

  return [list, add, read, update] as const
}

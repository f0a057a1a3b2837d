import {
  allOf,
  datetime,
  hidden,
  input,
  processAdd,
  processDetail,
  processList,
  processUpdate,
  readonly,
  select,
  textarea,
} from '../../runtime'
import type { Column } from '../../runtime'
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

// Applications to have an event covered by the school's reporters and photographers.

interface Edition {
  coverage: string[]
  attendees: Column<never>
  /** The filter form ends with a read-only line for the main content. */
  hasContentLine?: true
}

const dresk: Edition = {
  coverage: ['摄影', '摄像', '摄影和摄像'],
  attendees: textarea('拟出席活动部门及领导', requiredWith(' 拟出席活动部门及领导: 必须输入')),
}

/** These can be cleared: an application for photos alone needs no video format. */
const format = (label: string, formats: string[]) => select(label, formats, undefined, { isOptional: true })

const editions: Record<School, Edition> = {
  Pelmo: { ...dresk, hasContentLine: true },
  Tavro: {
    coverage: ['文字记者', '摄影记者', '文字记者和摄影记者'],
    attendees: textarea('出席领导', { required: true }),
  },
  Dresk: dresk,
}

export const [
  collectingEditingApplyListPelmo,
  collectingEditingApplyAddPelmo,
  collectingEditingApplyDetailPelmo,
  collectingEditingApplyUpdatePelmo,
] = screensOf('Pelmo')
export const [
  collectingEditingApplyListTavro,
  collectingEditingApplyAddTavro,
  collectingEditingApplyDetailTavro,
  collectingEditingApplyUpdateTavro,
] = screensOf('Tavro')
export const [
  collectingEditingApplyListDresk,
  collectingEditingApplyAddDresk,
  collectingEditingApplyDetailDresk,
  collectingEditingApplyUpdateDresk,
] = screensOf('Dresk')

function screensOf(school: School) {
  const { coverage, attendees, hasContentLine } = editions[school]
  const choices = {
    photography_type: select('摄影类型', coverage),
    picture_filming_format: format('图片拍摄格式', ['JPEG', 'photoshop', 'raw']),
    picture_output_format: format('图片输出格式', ['JPEG', 'TIFF', 'png', 'psd']),
    video_output_format: format('视屏输出格式', ['MP4', 'MPG', 'FLV', 'AVI', 'WMV', 'VOB', '3GP']),
  }
  const event = {
    applicant_phone: input(
      '联系方式',
      { required: true, pattern: { regex: '^1[3-9][0-9]{9}$', words: '手机号码' } },
      { inputType: 'tel' },
    ),
    ...choices,
    active_address: input('活动地点', { required: true }),
    begin_time: datetime('活动开始时间', { required: true }, { hidesMessage: true }),
    end_time: datetime('活动结束时间', { required: true }, { hidesMessage: true, notBefore: 'begin_time' }),
    activity_subject: textarea('活动主题', requiredWith(' 活动主题: 必须输入')),
  }
  const columns = {
    ...applicantColumns,
    ...event,
    main_activities: textarea('活动主要内容'),
    attend_activities: attendees,
    need_dispatch: textarea('需协助派遣'),
  }
  const family = {
    service: 'srv_oa_publicity_newsgather_apply',
    columns,
    process: 'proc-oa-publicity-newsgather-apply',
  }

  const list = processList({
    ...family,
    title: '宣传摄影申请',
    add: `collectingEditingApplyAdd${school}`,
    detail: `collectingEditingApplyDetail${school}`,
    filters: hasContentLine ? [...allOf(choices), ['main_activities', readonly]] : allOf(choices),
    card: cardOf('photography_type', 'activity_subject'),
  })

  const add = processAdd({
    ...family,
    title: '宣传摄影申请新增',
    fields: [
      ['applicant_id', readonly],
      ['dept_name', readonly],
      ['apply_dept_id', hidden],
      ...allOf(event),
      'main_activities',
      'attend_activities',
    ],
    prefill,
    lookups: applicantLookups,
  })

  const read = processDetail({
    ...family,
    title: '宣传摄影申请详情',
    update: `collectingEditingApplyUpdate${school}`,
    fields: [...applicantNames, ...allOf(event), 'main_activities', 'attend_activities'],
  })

  const update = processUpdate({
    ...family,
    title: '宣传摄影编辑',
    fields: [...editedApplicant, ...allOf(event), 'main_activities', 'attend_activities', 'need_dispatch'],
  })

  return [list, add, read, update] as const
}

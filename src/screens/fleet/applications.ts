// Applications for a car. The three schools share the service and the process, but have different fields.
import { phone } from '../../campus/people/phone'
import {
  after,
  datetime,
  finder,
  fromTo,
  hidden,
  input,
  named,
  note,
  pictures,
  processAdd,
  processAndRecord,
  processDetail,
  processList,
  processUpdate,
  readonly,
  recordsOf,
  select,
  sent,
  text,
  textarea,
  yesOrNo,
  type FieldOf,
  type Mark,
} from '../../runtime'
import { dispatchesOfApplication } from './dispatches'
import { remark, starred } from './fleet'

const required = { required: true }
const short = { required: true, maxlength: 50 }

const columns = {
  car_apply_no: input('用车申请编号'),
  user_id: finder('使用人', recordsOf('userService', 'user_number', 'user_disp'), {
    star: true,
    fieldsMap4Finder: { dept_name: 'dept_name', dept_number: 'dept_no' },
  }),
  user_disp: input('申请人'),
  dept_no: input('申请部门编号'),
  dept_name: input('申请部门名称', short),
  vehicle_type: select(
    '申请用车类型',
    ['商务车（6人）', '大型客车（大于20人）', '中型客车（18人）', '小型客车（4人）'],
    required,
  ),
  whether_college: yesOrNo('是否学院'),
  whether_within: select('是否市内', ['市内', '市以外'], required),
  boarding_location: input('登车地点', short),
  destination: input('目的地', short),
  apply_people: input('使用人', short),
  applicant_phone: input('联系方式', { required: true, pattern: phone }, { inputType: 'tel' }),
  use_cause: textarea('使用原因', required, { isPlain: true }),
  use_weight: input('要求核载重量(吨)'),
  use_load: input('要求核载人数(人)'),
  user_name: input('使用人'),
  user_phone: input('使用人电话', required, { inputType: 'tel' }),
  use_start: datetime('使用日期起'),
  use_end: datetime('使用日期止', undefined, { notBefore: 'use_start' }),
  handle_user: note('当前处理人'),
  handle_record: note('处理记录'),
  use_car_no: text('派车编号'),
  license_plate_no: text('车牌号'),
  driver_name: text('司机名称'),
  file_url: pictures('文件'),
  remark,
}
const family = { service: 'srv_rear_car_apply', columns }
const process = 'proc-rear-car-apply'

type Name = keyof typeof columns
type Fields = FieldOf<Name>[]

/** On the edit form: the applicant's number, name and department are chosen together. */
const applicant = (...departmentNumber: Mark<Name>[]): Fields => [
  [
    'user_id',
    named('user_disp'),
    {
      label: '申请人',
      fieldsMap4Finder: { user_disp: 'user_disp', dept_name: 'dept_name', dept_number: 'dept_no' },
    },
  ],
  ['user_disp', hidden],
  ['dept_no', ...departmentNumber],
  ['dept_name', readonly, sent],
]
const route: Fields = ['boarding_location', 'destination']
const load: Fields = ['use_weight', 'use_load']
const loadInFullWidth: Fields = [
  ['use_weight', { label: '要求核载重量（吨）' }],
  ['use_load', { label: '要求核载人（人）' }],
]
const period = (mark: Mark<Name> = {}): Fields => [
  ['use_start', mark],
  ['use_end', mark],
]
const typedPeriod = period({ editor: 'input' })
const annex: Fields = ['file_url', 'remark']

const searchedLoad: Fields = [
  ['use_weight', { label: '要求核载重量' }],
  ['use_load', { label: '要求核载人数' }],
]

/** What differs between the schools: the fields of each screen, without the common ones at its start and end. */
interface Edition {
  applicant: string
  /** The filters below the application's number. */
  filters: Fields
  add: Fields
  update: Fields
  detail: Fields
  /** The heading above the dispatches. */
  caption?: string
}

const tavroTrip: Fields = [
  ['vehicle_type', { options: select('', ['商务车', '大型客车', '小型客车', '中型客车']).options }],
  'whether_college',
  'whether_within',
  ...route,
  'apply_people',
  'applicant_phone',
  'use_cause',
  ...load,
]
const pelmoTrip: Fields = [
  'vehicle_type',
  ...route,
  'use_cause',
  ...loadInFullWidth,
  'user_name',
  'user_phone',
]
const dreskTrip: Fields = ['vehicle_type', ...route, 'use_cause', ...load]

const editions = {
  Tavro: {
    applicant: '申请人 ',
    filters: [...searchedLoad, ['user_id', { label: '申请人 ' }], ...typedPeriod],
    add: [...tavroTrip, ...period()],
    update: [...applicant(readonly, sent), ...tavroTrip, ...typedPeriod],
    detail: [
      ['user_disp', { label: '使用人' }],
      'dept_name',
      ...tavroTrip.filter((field) => field !== 'whether_college'),
    ],
  },
  Pelmo: {
    applicant: '申请人',
    filters: ['user_disp', ...searchedLoad, 'user_name', 'user_phone', ...fromTo('use_start', 'use_end')],
    add: [...pelmoTrip, ...period(starred)],
    update: [
      ['car_apply_no', readonly],
      ...applicant(readonly, sent),
      ...pelmoTrip,
      ...period(),
      'handle_user',
      'handle_record',
      'use_car_no',
      'license_plate_no',
      'driver_name',
    ],
    detail: ['user_disp', 'dept_name', ...pelmoTrip],
    caption: '批准车辆',
  },
  Dresk: {
    applicant: '使用人',
    filters: [['user_disp', { label: '使用人' }], ...searchedLoad, ...fromTo('use_start', 'use_end')],
    add: [...dreskTrip, ...period()],
    update: [...applicant(hidden), ...dreskTrip, ...period()],
    detail: ['user_disp', 'dept_name', 'vehicle_type', ...route, 'use_cause', ...loadInFullWidth],
    caption: '批准车辆',
  },
} satisfies Record<string, Edition>

function screensOf(school: keyof typeof editions) {
  const edition: Edition = editions[school]
  return [
    processList({
      ...family,
      title: '用车申请',
      add: `carApply${school}Add`,
      detail: `carApply${school}Detail`,
      filters: ['car_apply_no', ...edition.filters],
      card: {
        head: 'use_cause',
        second: ['dept_name', after('载核人数:', 'use_load')],
        foot: ['destination', 'use_start'],
      },
    }),
    processAdd({
      ...family,
      title: '用车申请新增',
      process,
      fields: [
        ['user_id', { label: edition.applicant }],
        ['dept_no', school === 'Dresk' ? hidden : readonly],
        'dept_name',
        ...edition.add,
        ...annex,
      ],
      prefill: {
        user_id: ({ user }) => user,
        dept_name: ({ user }) => user.dept_name,
        dept_no: ({ user }) => user.dept_number,
      },
    }),
    processDetail({
      ...family,
      title: '用车申请详情',
      update: `carApply${school}Update`,
      fields: [...edition.detail, ...period(), ...annex],
      parts: dispatchesOfApplication(edition.caption),
      approvalPage: 'CarApprovalPage',
      approval: (scope) => {
        const { use_start, use_end, use_cause, dept_no, car_apply_no } = scope.record
        return { use_start, use_end, use_cause, dept_no, car_apply_no, ...processAndRecord(scope) }
      },
    }),
    processUpdate({ ...family, title: '用车申请编辑', process, fields: [...edition.update, ...annex] }),
  ] as const
}

export const [carApplyTavroList, carApplyTavroAdd, carApplyTavroDetail, carApplyTavroUpdate] =
  screensOf('Tavro')
export const [carApplyPelmoList, carApplyPelmoAdd, carApplyPelmoDetail, carApplyPelmoUpdate] =
  screensOf('Pelmo')
export const [carApplyDreskList, carApplyDreskAdd, carApplyDreskDetail, carApplyDreskUpdate] =
  screensOf('Dresk')

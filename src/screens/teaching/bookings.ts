import {
  after,
  hidden,
  input,
  note,
  people,
  processAdd,
  processDetail,
  processList,
  readonly,
  reset,
  select,
  text,
  textarea,
  user,
} from '../../runtime'

// Applications for a classroom. Room, day and sections are chosen on the screens ClassRoom and ClassRoomDetails.

const service = 'srv_tch_classroom_take_up_apply'

const columns = {
  campus_name: input('校区'),
  building_name: input('楼'),
  building_layer: input('楼层'),
  tier: input('楼层'),
  classroom_name: input('教室'),
  tch_space_no: text('教学场地no'),
  start_date: text('起始日期'),
  jieci: input('节次'),
  section_no: text('节次'),
  day_of_week: text('星期'),
  week_period: select('周期类型', ['odd_weekly', 'even_weekly', 'weekly']),
  apply_user: user('申请人'),
  apply_cause: textarea('申请原因'),
  proc_state: text('审核状态'),
  remark: note('备注'),
}

export const classroomTakeList = processList({
  title: '教室申请',
  service,
  columns,
  detail: 'classroomTakeDetail',
  filters: [
    'building_name',
    'classroom_name',
    'tier',
    ['start_date', { editor: 'date' }],
    'jieci',
    'apply_user',
  ],
  actions: { reset },
  card: {
    head: 'classroom_name',
    second: [(row) => `${row.building_name}-${row.tier}层`, after('节次:', 'jieci')],
    foot: [after('申请人:', 'apply_user')],
  },
})

export const classroomTakeDetail = processDetail({
  title: '教室申请详情',
  service,
  columns,
  fields: [
    'building_name',
    'tier',
    'classroom_name',
    'start_date',
    'jieci',
    'apply_user',
    'apply_cause',
    'proc_state',
    'remark',
  ],
  actions: { approveLink: false }, // bookings are not approved on the phone
})

export const classroomTakeAdd = processAdd({
  title: '教室申请新增',
  service,
  process: 'proc-tch-classroom-take-up-apply',
  columns,
  fields: [
    'campus_name',
    ['building_name', { label: '楼宇' }],
    'building_layer',
    ['classroom_name', readonly],
    ['tch_space_no', hidden],
    'start_date',
    ['jieci', readonly],
    ['section_no', hidden],
    ['day_of_week', hidden],
    ['week_period', hidden],
    ['apply_user', readonly],
    'apply_cause',
  ],
  // The list and the detail read the floor from `tier`.
  actions: { apply: { executor: { values: ({ record }) => ({ tier: record.building_layer }) } } },
  lookups: { apply_user: people },
  prefill: {
    apply_user: ({ user }) => user,
    campus_name: ({ params }) => params.campus_name,
    building_name: ({ params }) => params.building_name,
    building_layer: ({ params }) => params.building_layer,
    classroom_name: ({ params }) => params.classroom_name,
    tch_space_no: ({ params }) => params.classroom_no,
    start_date: ({ params }) => params.date,
    jieci: ({ params }) => params.jiecistr,
    section_no: ({ params }) => params.jiecinum,
    day_of_week: ({ params }) => params.weeks,
  },
})

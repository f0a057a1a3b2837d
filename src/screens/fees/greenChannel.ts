import { charge_year } from '../../backend/deployment'
import { asc, desc, eq, reading, type Row } from '../../backend/records'
import { isStudent } from '../../backend/users'
import {
  after,
  ownId,
  ownState,
  plainList,
  processAdd,
  processDetail,
  processUpdate,
  procInfoLink,
  readonly,
  toProcDetail,
  unsent,
  type DeclaredScreen,
  type Expression,
  type FieldOf,
} from '../../runtime'
import { columnsOf, dictionaries, students } from './greenColumns'
import { editions, fareTotals, noAttachment, screenFor, type Edition } from './greenRules'

// The green channel: students who can't pay at once apply to defer a part of their fees.

declare module '../../backend/events' {
  interface Events {
    /** A list or detail screen has closed. */
    tomyheart: Row
  }
}

type Name = keyof ReturnType<typeof columnsOf>

const service = 'srv_stu_aid_financially_green_apply'
const process = 'proc-stu-aid-financially-green-apply'

/** The fields about the money and the student's family. */
const request = [
  'deferred_amount',
  'repayment_time',
  'repayment_method',
  'difficulty_level',
  'family_type',
  'family_population',
  'average_monthly_income',
  'home_income_source',
  'home_address',
  'relatives_mobile',
] as const
const stored = [
  'dept_name',
  ...request,
  'proc_state',
  'handle_user',
  'handle_record',
  'file_list',
  'remark',
] as const

const calB: Expression<unknown, never> = ({ ctrl }) => ctrl.app.events.publish('to_update_welcome_step')
const onClose: Expression<unknown, never> = ({ ctrl }) => ctrl.app.events.publish('tomyheart', {})

export const [greenApplyDreskList, greenApplyDreskAdd, greenApplyDreskUpdate, greenApplyDreskDetail] =
  screensOf(editions.dresk)
export const [greenApplyPelmoList, greenApplyPelmoAdd, greenApplyPelmoUpdate, greenApplyPelmoDetail] =
  screensOf(editions.pelmo)
export const [greenApplyTavroList, greenApplyTavroAdd, greenApplyTavroUpdate, greenApplyTavroDetail] =
  screensOf(editions.tavro)

function screensOf(edition: Edition) {
  const family = { service, columns: columnsOf(edition), lookups: dictionaries }
  const form = { ...family, lookups: { uid: students, ...dictionaries } }
  const newest = { orders: [desc('create_time')] }

  const list = plainList({
    ...family,
    title: '绿色通道申请',
    // Until the account is known, a student would be treated as a user who may see all rows.
    enableExpr: ({ user }) => !!user.user_number,
    where: [{ optional: ({ user }) => (isStudent(user) ? eq('uid', user.user_number) : undefined) }],
    card: {
      head: (row) => `${row.expense_project_name} ${edition.rowTitle}`,
      badge: 'proc_state',
      second: ['school_year', after('申请金额:', 'deferred_amount')],
      foot: [after('申请人:', 'user_disp'), after('申请时间:', 'create_time')],
    },
    detail: ({ item }) => screenFor(edition, item),
    onClose,
  })

  const year: FieldOf<Name> = edition.canChooseYear ? 'school_year' : ['school_year', readonly]
  const total: FieldOf<Name> = [
    'shouldAmount',
    unsent,
    // The sum is 0 until the fees are known. The student would take that for an amount.
    { computed: ({ ctrl }) => fares(ctrl).shouldAmount, display: ({ value }) => value || '--' },
  ]
  const student: FieldOf<Name>[] = edition.isAccommodation ? ['uid', 'stu_no', year, total] : ['uid', year]

  class Add extends processAdd({
    ...form,
    title: '绿色通道申请新增',
    process,
    fields: [...student, ...request, 'file_list', 'remark'],
    prefill: {
      uid: ({ user }) => user.user_number,
      stu_no: ({ student }) => student.student_no,
      school_year: charge_year,
    },
    actions: {
      gopost: {
        label: '申请',
        place: 'button',
        permissionService: 'null', // the permission for actions without a service
        invocation: ({ ctrl }) => blurcheckamount(ctrl, edition, edition.noAttachment, 'apply'),
      },
      apply: { place: undefined, then: [calB, toProcDetail] },
    },
  }) {
    protected override extendInit() {
      if (edition.isAccommodation) void selectfaretotal(this, edition)
    }
  }

  const update = processUpdate({
    ...form,
    title: '绿色通道申请编辑',
    process,
    key: 'id',
    main: newest,
    fields: ['uid', year, ...stored],
    actions: {
      blurcheckamount: {
        label: '确认',
        place: 'button',
        permissionService: `${service}_add`,
        invocation: ({ ctrl }) => blurcheckamount(ctrl, edition, noAttachment, 'updated'),
      },
      updated: {
        place: undefined,
        executor: { conditionList: [ownId] },
        then: [calB, 'close'],
      },
      procInfoLink,
    },
  })

  const read = processDetail({
    ...family,
    title: edition.detailTitle,
    key: 'proc_instance_no',
    main: newest,
    fields: ['school_year', ...stored],
    approvalPage: 'GreenApproval',
    // At "dresk", the work hub opens the detail screen of "pelmo", but the edit form must be that of "dresk".
    update: async ({ ctrl: { app } }) =>
      `${editions[(await app.login.getSchool()) ?? 'pelmo'].screens}Update`,
    onClose,
  })

  return [list, Add, update, read] as const
}

/** Checks the school's limits and the attachment before the form's own rules. */
async function blurcheckamount(ctrl: DeclaredScreen, edition: Edition, withoutFiles: string, action: string) {
  const message = edition.objection?.(ctrl.record)
  if (message) return ctrl.api.alertSingleTips({ title: '温馨提示', message, btntext: '知道了' })
  const attachments = ctrl.field('file_list')
  if (attachments.hasFiles) return ctrl.onActionClick(action)
  attachments.value = ''
  ctrl.api.presentToast(withoutFiles)
}

const fares = ownState(() => fareTotals([], {}))

/** Reads this year's tuition and accommodation fees. They only inform the student, and don't limit the amount. */
async function selectfaretotal(ctrl: DeclaredScreen, edition: Edition) {
  const { api, app } = ctrl
  const student = app.users.userStuInfo ?? (await app.users.ownStudent())
  if (!student) return
  Object.assign(fares(ctrl), fareTotals([], edition))
  const conditions = [eq('charge_year', String(charge_year)), eq('ks_no', student.ksh)]
  const answer = await api.select(
    reading('srv_fin_new_should_charge_amount_spot', conditions, { order: [asc('order_charge')] }),
  )
  if (answer?.data) Object.assign(fares(ctrl), fareTotals(answer.data, edition))
  else api.mention(answer?.resultMessage)
}

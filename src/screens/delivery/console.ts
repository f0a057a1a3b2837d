import { findStored } from '../../backend/finding'
import { changing, eq, reading, textOf } from '../../backend/records'
import type { Value } from '../../backend/tables'
import { NewDate } from '../../backend/times'
import type { SysUser } from '../../backend/users'
import { noAnswerToWrite, write } from '../../backend/writes'
import {
  finder,
  generated,
  plainList,
  recordsOf,
  select,
  text,
  type DeclaredScreen,
  type Scope,
} from '../../runtime'
import { duty } from './duty'
import BusyHint from './BusyHint.vue'
import PackageCard from './PackageCard.vue'
import { couriers, packages, parcels } from './parcels'

// The courier's console. Its record is the courier's own row, without which no list is read.

const suggested = (label: string, colName: string) =>
  finder(label, {
    ...recordsOf(packages, colName, colName),
    conditionList: [
      { colName, ruleType: 'notnull' }, // a package that nobody has taken has no courier
      { is4FinderFilter: true, colName, ruleType: '[like]' },
    ],
    group: [{ colName, type: 'by' }],
    defaultLoad: false,
  })

const columns = {
  package_code: text(),
  state: select('状态', ['待抢单', '待取货', '配送中', '完成']),
  rob_user: text(),
  regional_attributes: text(),
  delivery_area: suggested('送达区域', 'delivery_area'),
  depot_name: suggested('发货库房', 'depot_name'),
  courier_name: suggested('配送员姓名', 'courier_name'),
  package_type: select('配送单类型', ['抢单', '派单']),
}

type OnConsole = Pick<Scope, 'ctrl'>
const grabbedByMe = ({ ctrl }: OnConsole) => eq('rob_user', ctrl.mainModel.courier)
// A package's `regional_attributes` is a gender: the package is only offered to couriers of that gender.
const forMyGender = ({ ctrl: { mainModel } }: OnConsole) =>
  eq('regional_attributes', mainModel.courier ? mainModel.gender : undefined)
const isAtWork = ({ ctrl }: OnConsole) => ctrl.mainModel.delivery_state === '上班'

const { definition } = plainList({
  title: ({ ctrl }) =>
    ctrl.isRecordRead ? `配送管理(${ctrl.mainModel.delivery_state || '下班'})` : '配送管理',
  service: packages,
  columns,
  afterRecord: true,
  filters: [
    'delivery_area',
    'depot_name',
    'courier_name',
    'package_type',
    ['state', { hidden: ({ ctrl }) => ctrl.listName !== 'resultsd' }], // the other tabs have a fixed state
  ],
  tabs: {
    resultsa: { label: '待抢单', where: [eq('state', '待抢单'), forMyGender] },
    resultsb: { label: '待取货', where: [eq('state', '待取货'), grabbedByMe] },
    resultsc: { label: '配送中', where: [eq('state', '配送中'), grabbedByMe] },
    resultsd: { label: '全部', where: [grabbedByMe] },
  },
  children: { service: parcels, by: { package_code: 'package_code' } },
  card: PackageCard,
  slots: { above: BusyHint },
  actions: {
    cancelOrderTip: {
      label: '抢单',
      look: 'solid',
      place: 'row',
      hidden: ({ ctrl }) => ctrl.listName !== 'resultsa',
      disableExpr: ({ ctrl }) => !duty(ctrl).isOn,
      invocation: ({ ctrl, item, user }) => cancelOrderTip(ctrl, item.package_code, user),
    },
    onDuty: {
      label: '上班',
      place: 'footer',
      look: (scope) => (isAtWork(scope) ? 'outline' : 'solid'),
      invocation: ({ ctrl }) => DutyStatusChange(ctrl, '上班'),
    },
    offDuty: {
      label: '下班',
      place: 'footer',
      look: (scope) => (isAtWork(scope) ? 'solid' : 'outline'),
      invocation: ({ ctrl }) => DutyStatusChange(ctrl, '下班'),
    },
  },
})

export const distributionManageList = generated({
  ...definition,
  main: {
    service: couriers,
    pageSize: false,
    conditionList: [({ user }) => eq('user_number', user.user_number)],
    callbackJs: ({ ctrl, resp }) => resp.data?.length && initCourierStatus(ctrl),
  },
})

async function initCourierStatus(ctrl: DeclaredScreen) {
  const { api, mainModel } = ctrl
  duty(ctrl).isOn = isAtWork({ ctrl })
  const answer = await api.select(reading('srv_rear_mall_quantity_goods', [eq('courier', mainModel.courier)]))
  if (!answer?.data) api.mention(answer?.resultMessage)
  else if (Number(answer.data[0]?.number) >= 2) duty(ctrl).isBusy = true
}

async function DutyStatusChange(ctrl: DeclaredScreen, delivery_state: '上班' | '下班') {
  const { courier } = ctrl.mainModel
  if (!courier) return
  duty(ctrl).isOn = delivery_state === '上班'
  // The courier may correct a wrong tap at once. `attempts.change` then stores the two changes in the right order.
  const change = changing(couriers, [eq('courier', courier)], { delivery_state })
  const answer = await ctrl.app.attempts.change(change)
  const isStored = answer?.state === 'SUCCESS'
  const message = answer ? '配送员状态更新失败！' : noAnswerToWrite
  if (isStored) ctrl.mainModel.delivery_state = delivery_state
  else await ctrl.api.alertSingleTips({ message, btntext: '确定' })
  if (isStored || !answer) await ctrl.refreshLoaders() // also shows whether a change without a response was stored
}

/** Grabs a package: the signed-in courier will deliver it. */
async function cancelOrderTip(ctrl: DeclaredScreen, package_code: Value, user: SysUser) {
  const { courier } = ctrl.mainModel
  if (!package_code || !courier) return
  const grab = {
    rob_user: courier,
    rob_user_name: user.user_number,
    rob_time: NewDate(2),
    state: '待取货',
    package_type: '派单',
  }
  const ofPackage = eq('package_code', package_code)
  const mine = reading(packages, [ofPackage, eq('rob_user', courier)])
  const { isStored, answer } = await write(ctrl.app, changing(packages, [ofPackage], grab), {
    successBy: 'state',
    failureTip: '',
    once: { what: `grab of ${package_code}`, entered: '', find: () => findStored(ctrl.api, mine) },
  })
  if (isStored) await ctrl.api.alertSingleTips({ message: '抢单成功', btntext: '确定' })
  else if (answer) {
    const message = `抢单失败!${textOf(answer.resultMessage)}`
    await ctrl.app.stage.alert({ title: '提示', message, buttons: [] })
  }
  return ctrl.refreshPage()
}

import { expect, it } from 'vitest'
import { registry } from './registry'

// Screens open each other by name, and a name that no screen has opens nothing: a misspelt one shows only here.

const sources = import.meta.glob<string>(['../**/*.{ts,vue}', '!../**/*.test.ts', '!../device/**'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

/** The name of a screen is known by its end, unless it says what a screen does, or by what it is handed to. */
const links =
  /'([A-Z]\w*Page|(?!(?:common|to|person)[A-Z])[a-z][A-Za-z]*(?:List|Add|Detail|Update)(?:Tavro|Pelmo|Dresk)?)'|\b(?:nativeOpenPage|giveWayTo|leaveFor|open|push|setRoot|modal|popover)\('(\w+)'/g

const toCome = `
  LifeHomePage MeterPage ReportCode orderBasicDetail themeInfoList waybillBasicDetail

  borrowMoneyDetail businessTripInfoDetail dailyStudentLeaveDetail expenseReportDetail noticeSendDetail
  procurementApplyDetail replyList requestInfoDetail sealApplyDetail taskMgmtDetail tchQingjiaInfoDetail
  carApplyDreskDetail carApplyPelmoDetail carApplyTavroDetail greenApplyPelmoDetail greenApplyTavroDetail
  collectingEditingApplyDetailDresk collectingEditingApplyDetailPelmo collectingEditingApplyDetailTavro
  dreskElecDocInfoDetail pelmoElecDocInfoDetail tavroElecDocInfoDetail
  ledApplyDetailDresk ledApplyDetailPelmo ledApplyDetailTavro
  derskVisitingApplyDetail pelmoVisitingApplyDetail tavroVisitingApplyDetail`

/** Schools still send notifications for them. */
const gone = 'KaoqinDeptListPage ShangkeDeptListPage'

it('every link leads to a screen, but for those that are known to lead nowhere yet', () => {
  const named = Object.values(sources).flatMap((code) =>
    [...code.matchAll(links)].map(([, name, opened]) => name ?? opened!),
  )
  const nowhere = new Set(named.filter((name) => name !== 'TabsPage' && !registry.has(name)))
  expect([...nowhere].sort()).toEqual(`${toCome} ${gone}`.trim().split(/\s+/).sort())
})

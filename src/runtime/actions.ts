import { says, type Response, type Row } from '../backend/records'
import type { BasePage } from './BasePage'
import type { ActionInfo } from './metadata'
import { runExecutor } from './writing'

/**
 * What a tap sets off: the form is checked, the user asked, then the action runs and its follow-ups after it.
 * Ends when all of that has ended, so that the button can ignore taps until then.
 */
export async function onActionClick(ctrl: BasePage, action: ActionInfo): Promise<void> {
  if (action.submitForm && !ctrl.check(action.submitForm)) {
    return ctrl.api.presentToast('请检查输入！')
  }
  if (action.confirm && !(await ctrl.api.confirm(action.confirm))) return

  const item = ctrl.currentItem
  const answer = await run(ctrl, action)
  if (action.executor && !answer) return
  if (says(answer, 'SUCCESS')) await follow(ctrl, action, item)
  for (const name of action.postActions ?? []) await ctrl.onActionClick(name, item)
}

async function follow(ctrl: BasePage, { then }: ActionInfo, item: Row) {
  if (then === 'close') await ctrl.close()
  if (then === 'reload') await ctrl.refreshLoaders()
  if (then === 'drop') for (const list of Object.values(ctrl.lists)) list.drop(item)
}

async function run(
  ctrl: BasePage,
  { executor, completeTip, link, invocation }: ActionInfo,
): Promise<Response | undefined> {
  if (executor) return runExecutor(ctrl, executor, completeTip)
  if (link) {
    const url = ctrl.evaluate(link.url)
    if (url) await ctrl.openLink(url, withValue(ctrl.evaluate(link.paramsMap)))
  }
  await ctrl.evaluate(invocation)
  return undefined
}

/** A button is disabled for who may not call its service, and for as long as its own test says so. */
export function isDisabled(
  ctrl: BasePage,
  { permissionService, disableExpr }: ActionInfo,
  item = ctrl.currentItem,
): boolean {
  if (permissionService && !ctrl.app.permissions.may(permissionService)) return true
  return !!ctrl.evaluate(disableExpr, { item })
}

export function withValue(params: Row = {}): Row {
  return Object.fromEntries(Object.entries(params).filter(([, value]) => value))
}

import type { Response, Row } from '../backend/records'
import type { BasePage } from './BasePage'
import type { ActionInfo, FollowUp, LinkInfo, Place } from './metadata'
import { orElse, reportSlip } from './slips'
import { isEnabled, runExecutor, type Occasion } from './writing'

/** Runs the actions of one screen, and remembers which writes are under way or half done. */
export class ActionRunner {
  /** Both by action and row. */
  private writing = new Set<string>()
  private storedSteps = new Map<string, { steps: number; answers: Response[] }>()

  /** A form whose chain of writes is half stored can't be changed: the rest must fit what is stored. */
  isFormLocked = false

  constructor(private ctrl: BasePage) {}

  /** Ends when the action and all that follows it have ended, so that its control can ignore taps until then. */
  async run(name: string, item: Row): Promise<void> {
    const key = `${name} ${item.id ?? ''}`
    if (this.writing.has(key)) return
    try {
      const action = this.ctrl.actionInfos[name]
      if (!action) throw new Error(`no action "${name}"`)
      if (action.executor) this.writing.add(key)
      if (await this.mayGoOn(action, item)) await this.doAction(action, item, key)
    } catch (error) {
      this.ctrl.api.presentToast('操作失败')
      reportSlip(error)
    } finally {
      this.writing.delete(key)
    }
  }

  private async mayGoOn({ submitForm, check, confirm }: ActionInfo, item: Row): Promise<boolean> {
    const { ctrl } = this
    const objection = submitForm && !ctrl.check() ? '请检查输入！' : ctrl.evaluate(check, { item })
    if (objection) ctrl.api.presentToast(objection)
    return !objection && (!confirm || ctrl.api.confirm(confirm))
  }

  private async doAction(action: ActionInfo, item: Row, key: string) {
    const { ctrl } = this
    if (action.executor && !(await this.write(action, item, key))) return
    if (action.link) await this.openLinkAction(action.link, item)
    await ctrl.evaluate(action.invocation, { item })
    for (const name of action.postActions ?? []) await this.run(name, item)
  }

  /** True when the last request that was sent got an answer, good or bad. */
  private async write(action: ActionInfo, item: Row, key: string): Promise<boolean> {
    const { ctrl } = this
    const { executor, chain = [], completeTip, submitForm } = action
    const { steps, answers } = this.storedSteps.get(key) ?? { steps: 0, answers: [] }
    const occasion: Occasion = { item, answers }
    if (!steps && !isEnabled(ctrl, executor!, occasion)) return false

    for (const [index, step] of [executor!, ...chain].entries()) {
      if (index < steps || !isEnabled(ctrl, step, occasion)) continue
      // In a chain the server's message speaks of one step only.
      const { isStored, answer } = await runExecutor(ctrl, step, occasion, chain.length ? '' : completeTip)
      if (!isStored) return !!answer
      answers.push(answer!)
      this.storedSteps.set(key, { steps: index + 1, answers })
      if (submitForm && chain.length) this.isFormLocked = true
    }
    this.storedSteps.delete(key)
    if (submitForm) this.isFormLocked = false
    if (chain.length) ctrl.api.presentToast(completeTip)
    for (const followUp of [action.then ?? []].flat()) await this.follow(followUp, occasion)
    return true
  }

  private async follow(followUp: FollowUp, occasion: Occasion) {
    const { ctrl } = this
    if (followUp === 'close') await ctrl.close()
    else if (followUp === 'reload') await ctrl.refreshPage()
    else if (followUp === 'drop') for (const list of Object.values(ctrl.lists)) list.drop(occasion.item)
    else await ctrl.evaluate(followUp, occasion)
  }

  private async openLinkAction({ url, paramsMap, closePage = [], procStepNotApproval }: LinkInfo, item: Row) {
    const { ctrl } = this
    if (procStepNotApproval?.includes(Number(ctrl.procServ.instanceInfo.step_no))) {
      return ctrl.api.presentToast('当前步骤不支持在app端审批,请在pc端进行审批.')
    }
    const screen = ctrl.evaluate(url, { item })
    const params = withValue(ctrl.evaluate(paramsMap, { item }))
    for (const name of closePage) await ctrl.app.stage.popTo(name)
    if (screen) await ctrl.openLink(screen, params)
  }
}

/** A follow-up that says a fixed text, whatever the server's message is: `then: [say('已申请'), 'drop']`. */
export const say =
  (text: string) =>
  ({ ctrl }: { ctrl: BasePage }) =>
    ctrl.api.presentToast(text)

/** The names of the actions that show at a place, in their order. */
export function actionsAt(ctrl: BasePage, place: Place, item?: Row): string[] {
  return Object.entries(ctrl.actionInfos)
    .filter(([, action]) => action.place === place)
    .filter(([, { hidden }]) => !orElse(true, () => ctrl.evaluate(hidden, { item })))
    .sort(([, one], [, other]) => (one.seq ?? 0) - (other.seq ?? 0))
    .map(([name]) => name)
}

export function labelOf(ctrl: BasePage, name: string, item?: Row): string {
  return orElse('', () => ctrl.evaluate(ctrl.actionInfos[name]!.label, { item }) ?? '')
}

/** A control is off for who may not call its service, while its own test says so, and when that test throws. */
export function isDisabled(ctrl: BasePage, name: string, item?: Row): boolean {
  const { permissionService, disableExpr } = ctrl.actionInfos[name]!
  if (permissionService && !ctrl.app.permissions.may(permissionService)) return true
  return orElse(true, () => !!ctrl.evaluate(disableExpr, { item }))
}

export function withValue(params: Row = {}): Row {
  return Object.fromEntries(Object.entries(params).filter(([, value]) => value))
}

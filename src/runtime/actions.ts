import { toRaw } from 'vue'
import type { Response, Row } from '../backend/records'
import { noAnswerToRead } from '../backend/writes'
import type { ActionInfo, DeclaredScreen, FollowUp, LinkInfo, Place, Soon } from './metadata'
import { orElse, reportSlip } from './slips'
import { isEnabled, runExecutor } from './writing'

/** How far an action has come, for one row or for the screen. */
interface Progress {
  isUnderWay: boolean
  /** What a write that is stored once was answered. */
  answer?: Response
}

/** Runs the actions of one screen, and remembers which are under way or stored. */
export class ActionRunner {
  private progress: Record<string, Map<unknown, Progress>> = {}

  /** A form that is stored, but whose action has more to do, can't be changed: the rest must fit what is stored. */
  isFormLocked = false

  constructor(private ctrl: DeclaredScreen) {}

  /** Ends when the action and all that follows it have ended, so that its control can ignore taps until then. */
  async run(name: string, row?: Row): Promise<void> {
    const { ctrl } = this
    const item = row ?? ctrl.currentItem
    const progress = this.progressOf(name, row)
    if (progress.isUnderWay) return
    try {
      const action = ctrl.actionInfos[name]
      if (!action) throw new Error(`no action "${name}"`)
      progress.isUnderWay = !!action.executor
      if (!(await this.mayGoOn(action, item))) return
      if (action.executor && !(await this.write(action, item, progress))) return
      if (ctrl.isOver) return // what follows belongs to the screen that the user has left
      if (action.link) await this.openLinkAction(action.link, item)
      await ctrl.evaluate(action.invocation, { item })
      for (const next of action.postActions ?? []) await this.run(next, row)
    } catch (error) {
      ctrl.api.presentToast('操作失败')
      reportSlip(error)
    } finally {
      progress.isUnderWay = false
    }
  }

  /** A row is known by its `id`, which outlasts a reload that changes it; without one, by its object. */
  private progressOf(name: string, row?: Row): Progress {
    const byRow = (this.progress[name] ??= new Map())
    const key = row?.id ?? toRaw(row)
    if (!byRow.has(key)) byRow.set(key, { isUnderWay: false })
    return byRow.get(key)!
  }

  private async mayGoOn(action: ActionInfo, item: Row): Promise<boolean> {
    const { ctrl } = this
    const { submitForm, check, confirm } = action
    const objection =
      (await this.lacking(action)) ??
      (submitForm && !ctrl.check() ? '请检查输入！' : await ctrl.evaluate(check, { item }))
    if (objection) {
      ctrl.api.presentToast(objection)
      return false
    }
    const question = ctrl.evaluate(confirm, { item })
    if (!question) return true
    return !ctrl.isOver && ctrl.api.confirm(question) // it would stand on another screen
  }

  /** The rights and the user's rows, which fill the form, are asked for again if their answers were lost. */
  private async lacking({ permissionService, submitForm }: ActionInfo): Promise<string | undefined> {
    const { app, ownRows } = this.ctrl
    if (permissionService) {
      await app.permissions.servicePermissions.known()
      const isAllowed = app.permissions.may(permissionService)
      if (!isAllowed) return isAllowed === false ? '您没有权限进行此操作' : noAnswerToRead
    }
    return submitForm && !(await ownRows.areSettled()) ? noAnswerToRead : undefined
  }

  /** True when the request got an answer, good or bad. */
  private async write(action: ActionInfo, item: Row, progress: Progress): Promise<boolean> {
    const { ctrl } = this
    const { executor, completeTip, submitForm, isStoredOnce } = action
    let { answer } = progress
    if (!answer) {
      if (!isEnabled(ctrl, executor!, { item })) return false
      const sent = { ...ctrl.record }
      const sending = runExecutor(ctrl, executor!, { item }, completeTip)
      // A row's action leaves the other rows alone.
      const outcome = await ctrl.whileSending(sending, { locks: !!submitForm })
      answer = outcome.answer
      // Who gets no answer is told to look, which he does at this row.
      if (!answer && !submitForm && !ctrl.isOver) void ctrl.refreshPage()
      if (!outcome.isStored) return !!answer
      if (isStoredOnce) {
        progress.answer = answer
        this.lockForm(sent)
      }
    }
    for (const followUp of [action.then ?? []].flat()) await this.follow(followUp, item, answer!)
    return true
  }

  /** A first value may have come while the write was on its way, so the form goes back to what was sent. */
  private lockForm(sent: Row) {
    for (const { info } of this.ctrl.fields) this.ctrl.record[info.name] = sent[info.name]
    this.isFormLocked = true
  }

  private async follow(followUp: FollowUp, item: Row, answer: Response) {
    const { ctrl } = this
    if (followUp === 'close') await ctrl.close()
    else if (followUp === 'reload') await (ctrl.isOver || ctrl.refreshPage())
    else if (followUp === 'drop') for (const list of Object.values(ctrl.lists)) list.drop(item)
    else await ctrl.evaluate(followUp, { item, answer })
  }

  private async openLinkAction({ url, paramsMap, closePage = [], procStepNotApproval }: LinkInfo, item: Row) {
    const { ctrl } = this
    if (procStepNotApproval?.includes(Number(ctrl.procServ.instanceInfo.step_no))) {
      return ctrl.api.presentToast('当前步骤不支持在app端审批,请在pc端进行审批.')
    }
    const screen = await ctrl.evaluate<Soon<string>, object>(url, { item })
    if (!screen || ctrl.isOver) return
    const params = withValue(ctrl.evaluate(paramsMap, { item }))
    for (const name of closePage) await ctrl.app.stage.popTo(name)
    await ctrl.openLink(screen, params)
  }
}

/** A follow-up that says a fixed text, whatever the server's message is: `then: [say('已申请'), 'drop']`. */
export const say =
  (text: string) =>
  ({ ctrl }: { ctrl: DeclaredScreen }) =>
    ctrl.api.presentToast(text)

/** The names of the actions that show at a place, in their order. */
export function actionsAt(ctrl: DeclaredScreen, place: Place, item?: Row): string[] {
  return Object.entries(ctrl.actionInfos)
    .filter(([, action]) => action.place === place)
    .filter(([, { hidden }]) => !orElse(true, () => ctrl.evaluate(hidden, { item })))
    .sort(([, one], [, other]) => (one.seq ?? 0) - (other.seq ?? 0))
    .map(([name]) => name)
}

export function labelOf(ctrl: DeclaredScreen, name: string, item?: Row): string {
  return orElse('', () => ctrl.evaluate(ctrl.actionInfos[name]!.label, { item }) ?? '')
}

/** The user may not call the action's service. While his rights are unknown, a tap waits for them. */
export function isForbidden({ app, actionInfos }: DeclaredScreen, name: string): boolean {
  const { permissionService } = actionInfos[name]!
  return !!permissionService && app.permissions.may(permissionService) === false
}

/** A control is off where it is forbidden, while its own test says so, and when that test throws. */
export function isDisabled(ctrl: DeclaredScreen, name: string, item?: Row): boolean {
  const { disableExpr } = ctrl.actionInfos[name]!
  return isForbidden(ctrl, name) || orElse(true, () => !!ctrl.evaluate(disableExpr, { item }))
}

export function withValue(params: Row = {}): Row {
  return Object.fromEntries(Object.entries(params).filter(([, value]) => value))
}

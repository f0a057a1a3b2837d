import { toRaw } from 'vue'
import type { Response, Row } from '../backend/records'
import { noAnswerToRead } from '../backend/writes'
import { reversedPeriod } from './checks'
import type { ActionInfo, DeclaredScreen, FollowUp, LinkInfo, Place, Soon } from './metadata'
import { orElse, reportSlip } from './slips'
import { isEnabled, runExecutor } from './writing'

/** The state of an action, for one row or for the whole screen. */
interface Progress {
  isUnderWay: boolean
  /** The answer to the write of an `isStoredOnce` action, which is not sent again. */
  answer?: Response
}

/** Runs the actions of one screen, and remembers which are under way or stored. */
export class ActionRunner {
  private progress: Record<string, Map<unknown, Progress>> = {}

  /** True once an `isStoredOnce` form was stored. It can't be edited then: its follow-up needs the stored values. */
  isFormLocked = false

  constructor(private ctrl: DeclaredScreen) {}

  /** Runs an action. Resolves after its last follow-up step, so that its button can ignore taps until then. */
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
      if (ctrl.isOver) return // the screen is closed, so nothing may open any more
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

  /** Returns the state for a row. The key is its `id`, if it has one: a reload may replace the row object. */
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
      (await this.lacking(action)) ||
      (submitForm && (ctrl.check() ? reversedPeriod(ctrl.fields) : '请检查输入！')) ||
      (await ctrl.evaluate(check, { item }))
    if (objection) {
      ctrl.api.presentToast(objection)
      return false
    }
    const question = ctrl.evaluate(confirm, { item })
    if (!question) return true
    return !ctrl.isOver && ctrl.api.confirm(question) // a closed screen's question would show on another screen
  }

  /**
   * Returns an error message if the user lacks the permission, or if the rows that prefill the form are missing. Reads
   * both again if their first reads got no answer.
   */
  private async lacking({ permissionService, submitForm }: ActionInfo): Promise<string | undefined> {
    const { app, ownRows } = this.ctrl
    if (permissionService) {
      await app.permissions.servicePermissions.known()
      const isAllowed = app.permissions.may(permissionService)
      if (!isAllowed) return isAllowed === false ? '您没有权限进行此操作' : noAnswerToRead
    }
    return submitForm && !(await ownRows.areSettled()) ? noAnswerToRead : undefined
  }

  /**
   * Sends the write, and runs `then` after a success. Resolves to true if there was an answer, even a refusal, but not
   * after the refusal of a process start.
   */
  private async write(action: ActionInfo, item: Row, progress: Progress): Promise<boolean> {
    const { ctrl } = this
    const { executor, completeTip, submitForm, isStoredOnce } = action
    let { answer } = progress
    if (!answer) {
      if (!isEnabled(ctrl, executor!, { item })) return false
      const sent = { ...ctrl.record }
      const sending = runExecutor(ctrl, executor!, { item }, completeTip)
      // Only a form is locked meanwhile: the action of one row must not block the other rows.
      const outcome = await ctrl.whileSending(sending, { locks: !!submitForm })
      answer = outcome.answer
      // Without an answer, the user is told to check whether the write arrived. So the screen reads the current data.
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

  /** Locks the form and restores the values that were sent: a prefill may have changed them during the write. */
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

/** Creates a follow-up that shows a fixed text, whatever the server's message is: `then: [say('已申请'), 'drop']`. */
export const say =
  (text: string) =>
  ({ ctrl }: { ctrl: DeclaredScreen }) =>
    ctrl.api.presentToast(text)

/** Returns the names of the visible actions at a place, in display order. */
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

/** Returns whether the user lacks the permission. False while permissions are unknown: a tap then waits for them. */
export function isForbidden({ app, actionInfos }: DeclaredScreen, name: string): boolean {
  const { permissionService } = actionInfos[name]!
  return !!permissionService && app.permissions.may(permissionService) === false
}

/** Returns whether the button is disabled: by a missing permission, by `disableExpr`, or because that throws. */
export function isDisabled(ctrl: DeclaredScreen, name: string, item?: Row): boolean {
  const { disableExpr } = ctrl.actionInfos[name]!
  return isForbidden(ctrl, name) || orElse(true, () => !!ctrl.evaluate(disableExpr, { item }))
}

export function withValue(params: Row = {}): Row {
  return Object.fromEntries(Object.entries(params).filter(([, value]) => value))
}

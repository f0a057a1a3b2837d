import { timeOf } from '../../backend/attempts'
import { over, type Finding, type Lost } from '../../backend/finding'
import { longPatience } from '../../backend/http'
import { eq, isSameText, reading, textOf, type Query, type Response, type Row } from '../../backend/records'
import { pickUserList, usersOf } from '../../backend/userList'
import type { ProcServ } from '../../backend/workflow'
import { noAnswerToRead, write, type Outcome, type Send } from '../../backend/writes'
import { Screen } from '../../ui/screen/Screen'

declare module '../../backend/events' {
  interface Events {
    /** The user has decided this step of a process. */
    decided: string
  }
}

export interface Decision {
  key: string
  value: string
}

export const pass: Decision = { key: 'pass', value: '通过' }
export const reject: Decision = { key: 'reject', value: '不通过' }
export const turn: Decision = { key: 'turn', value: '转派' }

export interface TurnStep {
  step_no: string | number
  step_name: string
}

/** A rule for when an approver names the people for a later step. */
export interface PeopleRule {
  /** The application's column that stores these people. */
  column: string
  step: number
  /** Applies only if the approver has picked this step for a "turn", even if they changed the decision later. */
  target?: number
  /** The decisions with which the people are saved. */
  on: string[]
  /** The field for the people shows with every decision, not only with those in `on`. */
  staysShown?: true
  isOptional?: true
}

/** The base of approval screens: decides the current step of a process. Subclasses name decisions and fields. */
export abstract class ApprovalForm extends Screen {
  title = '审批'
  proc_result?: string
  remark = ''
  /** The user and the step that a "turn" decision forwards the process to. */
  asign_user = ''
  asign_user_display = ''
  turn_over: string | number = -1
  userListJson = ''
  private fileurl = ''

  /**
   * The step that this form decides. The opener knows first that the user may decide, and only later which step it is.
   * But the possible decisions and the required fields depend on the step. So the form is shown only once the step is
   * known, and decides no other step.
   */
  step = this.shows(
    async () => {
      const { procServ } = this.opener
      if (procServ?.isStepStale && !(await procServ.learnStep())) return undefined
      return (await this.tellLastDecision()) ? {} : undefined
    },
    { as: (): Row => this.opener.procServ?.place ?? {} },
  )
  /** The steps that any form has decided since this one was opened. A second decision would count for the next step. */
  private decided: string[] = []
  /**
   * The decisions that the server offers for the step. If the read fails, the form offers the default ones and a retry
   * button; after a refusal, only the default ones.
   */
  basics = this.shows(() => this.readBasics(), { after: this.step, as: offeredIn, takesRefusal: true })

  /** The labels of the two rows that appear for a "turn". */
  turnRows: { user?: string; step?: string } = {}
  /** The label of the remark. Without it, the field has only a placeholder. */
  remarkLabel?: string
  protected isDecisionRequired = true
  /** False where the decision is fixed: such a screen sets `proc_result` and has no `decisions`. */
  protected readsDecisions = true
  /** The application's service, for the writes that accompany a decision. */
  protected service = ''
  protected peopleRules: PeopleRule[] = []

  /** The default decisions, offered until the server has sent the step's own. */
  protected abstract get decisions(): Decision[]

  get options(): Decision[] {
    return this.basics.value?.options ?? this.decisions
  }

  get turn_step(): TurnStep[] {
    return this.basics.value?.turn_step ?? []
  }

  override ionViewDidLoad() {
    this.subscribe('decided', (step) => this.decided.push(step))
  }

  /** A getter, because the opener may still be loading its process when this screen opens. */
  protected get opener(): { procServ?: ProcServ; mainModel?: Row; isRecordRead?: boolean } {
    return this.navParams.get('previousPage') ?? {}
  }

  protected get step_no(): number {
    return Number(this.opener.procServ?.instanceInfo.step_no)
  }

  get people(): PeopleRule | undefined {
    return this.peopleRules.find(({ step, target, on, staysShown }) => {
      const isHere =
        isSameText(step, this.step_no) && (target === undefined || target === Number(this.turn_over))
      return isHere && (staysShown || this.isOneOf(on))
    })
  }

  get userListStr(): string {
    return usersOf(this.userListJson)
      .map(({ user_disp }) => `${user_disp},`)
      .join('')
  }

  protected get isSignatureMissing(): boolean {
    return this.navParams.get('important_check_sign') === true && !this.fileurl
  }

  private async readBasics(): Promise<Response | undefined> {
    if (!this.readsDecisions) return {}
    // An opener that passes `id` passes `proc_name` too, but may not have known it yet. `procServ` may know it by now.
    const { id, proc_name = id && this.opener.procServ?.instanceInfo.proc_name } = this.navParams.data
    // Many openers know neither. `post` sends both conditions even without a value: a read without any condition could
    // return the decisions of another process.
    return this.api.post(reading('srv_sys_proc_basics', [eq('id', id), eq('proc_name', proc_name)]))
  }

  async pickTurnUser() {
    const user = await this.app.stage.modal('UserSearchAutodlgPage')
    if (user) Object.assign(this, { asign_user: user.user_number, asign_user_display: user.user_disp })
  }

  async pushUserList() {
    this.userListJson = (await pickUserList(this.app.stage, this.userListJson)) ?? this.userListJson
  }

  /** Resolves when the server has refused or the screen has closed; taps are ignored until then. */
  async publicCall(): Promise<void> {
    // If the step is not known, it is read first, so that the user sees what it requires.
    if (this.opener.procServ?.isStepStale) return this.step.refresh()
    if (this.isSignatureMissing && !(await this.drawcall())) return
    const { proc_result, people, userListJson } = this
    if (this.isDecisionRequired && !proc_result) return this.api.presentToast('审批选项必须选择!')
    if (people && this.isOneOf(people.on)) {
      if (!userListJson && !people.isOptional) return this.api.presentToast('必须选择执行人!')
      if (userListJson && !this.recordId) return this.api.presentToast(noAnswerToRead)
    }

    const data = this.decisionData()
    const { isStored, answer } = await this.whileSending(this.decide(data))
    // This decision used up the right to decide. The opener reads the right again when the user returns to it.
    const { procServ } = this.opener
    if (procServ && (isStored || !answer)) procServ.procAuthorityInfo = {}
    if (!isStored) return
    this.api.presentToast(answer!.resultMessage)
    this.onAccepted(data)
    await this.pause(1000)
    await this.close()
  }

  /**
   * Returns the name under which the notebook, the log of pending writes, keeps a decision at this place (round and
   * step) of the process. There is only one decision at each place, unless the process comes back to it.
   */
  private nameOf(place: Row = {}): string {
    return [this.process, ...Object.values(place)].join(' ')
  }

  /**
   * If the response to the user's last decision was lost, or came after they had left, tells them the outcome before
   * they decide the next step. Returns false if the outcome could not be read.
   */
  private async tellLastDecision(): Promise<boolean> {
    const here = this.nameOf(this.opener.procServ?.place)
    const ends = await this.app.attempts.resume(
      ({ what }) => what.startsWith(`${this.process} `) && what !== here,
      async (attempt) => {
        const found = await this.findDecision(attempt)
        return found === 'unclear' ? over : found // the user is told once, even if the outcome is unclear
      },
    )
    const last = ends.at(-1)
    if (typeof last?.found === 'object') {
      const message = `${timeOf(last.left)} 的审批${endOf(last.found.answer)}，请先查看现在的步骤。`
      await this.api.alertSingleTips({ message, btntext: '确定' })
    }
    return !last || !!last.found
  }

  /**
   * Sends the decision, unless an earlier try has arrived although its response was lost: a second decision would count
   * for the next step.
   */
  protected async decide(data: Row): Promise<Outcome> {
    const place = this.step.value
    const what = this.nameOf(place)
    if (this.decided.includes(what)) {
      await this.leave('这一步已经审批，没有重复提交')
      return { isStored: false }
    }
    const request = await this.request(data)
    const user_disp = await this.app.stored.get('user_disp')
    const send: Send = async (remember) => {
      const { procServ } = this.opener
      if (procServ?.isStepOld && !(await procServ.findStep({ note: place })))
        return void this.api.presentToast(noAnswerToRead)
      // This read, or an earlier one, may have found the process at another step, which the user has not seen.
      const isHere = !this.decided.includes(what) && this.nameOf(procServ?.place) === what
      if (!isHere) return movedOn
      await remember()
      return this.api.post(request, longPatience)
    }
    const outcome = await write(this.app, send, {
      successBy: 'state',
      silenceTip: '没有收到答复，请返回查看审批是否已经生效',
      once: {
        what,
        entered: data,
        note: { ...place, proc_result: data.proc_result, user_disp },
        find: (attempt) => this.findDecision(attempt),
      },
      keepsAnswer: () => this.isOver,
    })
    if (outcome.isStored) this.app.events.publish('decided', what)
    return outcome
  }

  private get process(): string {
    return `decision on ${textOf(this.navParams.get('proc_instance_no'))}`
  }

  /** Finds out what became of a decision without a response. */
  protected async findDecision(attempt: Lost): Promise<Finding> {
    return this.opener.procServ?.findDecision(attempt) ?? 'unclear'
  }

  private async drawcall(): Promise<boolean> {
    const signature = await this.app.stage.popover('DrawDemoPage', {}, { cssClass: 'QoxPopoverDraw' })
    this.fileurl = signature?.fileurl ?? ''
    return !!signature
  }

  /**
   * Called after the server has accepted a decision, even if the approver has left the screen. `sent` is the `data` of
   * the request: the form may have been changed since.
   */
  protected onAccepted(_sent: Row): void {}

  private async request(data: Row): Promise<Query> {
    const service_data = await this.serviceData()
    return {
      proc_instance_no: this.navParams.get('proc_instance_no'),
      queryMethod: 'approval',
      action_type: 'submit',
      data,
      ...(service_data && { service_data }),
    }
  }

  /** Returns the request's `data`. A screen whose server takes fewer or other keys overrides it. */
  protected decisionData(): Row {
    const { proc_result, remark, fileurl, asign_user, turn_over } = this
    return {
      proc_result,
      remark,
      file_no: '',
      ...(fileurl && { signature_url: fileurl }),
      ...(proc_result === 'turn' && { turn_user_number: asign_user, turn_step: turn_over }),
    }
  }

  /**
   * The `id` of the application that stores the people. Until it is read, `mainModel` may be a row of the to-do list.
   */
  private get recordId(): unknown {
    const { isRecordRead, mainModel } = this.opener
    return this.navParams.get('id') ?? (isRecordRead ? mainModel?.id : undefined)
  }

  /**
   * Returns the writes that the server runs with the decision. Undefined leaves `service_data` out; [] is sent. If the
   * approver names nobody, the stored people stay as they are.
   */
  protected serviceData(): Query[] | undefined | Promise<Query[] | undefined> {
    const { people, userListJson, recordId: id } = this
    if (!id || !userListJson || !people || !this.isOneOf(people.on)) return undefined
    const change: Query = {
      interfaceName: 'update',
      serviceName: this.service,
      queryMethod: 'update',
      condition: [eq('id', id)],
      data: [{ [people.column]: userListJson }],
      isHistory: 'false',
    }
    return [change]
  }

  private isOneOf(decisions: string[]): boolean {
    return decisions.includes(this.proc_result ?? '')
  }
}

function endOf({ state }: Response): string {
  if (!state) return '可能已经生效'
  return state === 'SUCCESS' ? '已经生效' : '没有生效，这一步已由他人处理'
}

const movedOn: Response = { state: 'FAILURE', resultMessage: '这一步已经处理，请返回查看' }

/** Returns the decisions that the server names for the step, if any, and the steps that a "turn" may lead to. */
function offeredIn(answer: Response): { options: Decision[]; turn_step: TurnStep[] } | undefined {
  if (!('approvalType' in answer)) return undefined
  const entries: Row[] = [answer.approvalType].flat().filter((entry) => entry instanceof Object)
  const options = entries.flatMap((entry) =>
    'turn' in entry
      ? { key: 'turn', value: entry.turn }
      : Object.entries(entry).map(([key, value]) => ({ key, value })),
  )
  return { options, turn_step: entries.find((entry) => 'turn_scope' in entry)?.turn_scope ?? [] }
}

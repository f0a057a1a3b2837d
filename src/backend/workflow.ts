import { reactive } from 'vue'
import { findLost, lostRow, traceOf, type Attempt, type Finding, type Lost } from './finding'
import {
  asc,
  desc,
  eq,
  isAnswered,
  isSameText,
  reading,
  textOf,
  type Query,
  type Response,
  type Row,
} from './records'
import { anyTable, type RowOf, type Value } from './tables'
import { write, type Desk, type Once, type WriteOptions } from './writes'

export interface Application extends Pick<WriteOptions, 'keepsAnswer'> {
  /** Everything that the user has entered. */
  entered: unknown
  /** The part of it that can be compared with a stored row, by column. */
  comparable: Row
}

/** Starts a process for one screen and follows it. Every screen that works with a process has its own instance. */
export class ProcServ {
  proc_instance_no = ''
  biz_no = ''
  /** The `id` of the record that the last start created. */
  baseId?: string | number
  /** Its `approval` is "yes" when the user may decide the current step. */
  procAuthorityInfo: Row = {}
  /** The last read of `procAuthorityInfo` got no response. */
  isRightUnclear = false
  /** The latest round of the process: `proc_name`, `step_no` (-1 when sent back to the applicant), `is_finsh`. */
  instanceInfo: RowOf<'srv_proc_instance_service'> = {}
  /** The process is being read again, or that read failed: `instanceInfo` may name an earlier step, or none. */
  isStepStale = false
  /** When `instanceInfo` was last read, if ever. */
  private readAt = Infinity
  /** The steps of this process instance. */
  procNodeList: RowOf<'srv_approval_proc_img'>[] = []
  /** The steps in the definition of the process, each with the service that it writes to. */
  procNodeEngineList: RowOf<'srv_proc_engine_service'>[] = []
  private turn = 0

  constructor(private app: Desk) {
    return reactive(this) as this
  }

  /** Asks whether the user may decide the current step, then which step that is. */
  async loadProcIsReadOrWrite(): Promise<void> {
    if (!this.proc_instance_no) return
    this.isStepStale = !!this.biz_no // without a `biz_no` no step is ever read
    const turn = ++this.turn
    const answer = await this.readRight()
    if (turn !== this.turn) return
    this.isRightUnclear = !answer
    if (answer) this.procAuthorityInfo = answer
    await this.loadProcInstanceDataInfo()
  }

  async loadProcInstanceDataInfo(): Promise<void> {
    if (!this.proc_instance_no || !this.biz_no) return
    const turn = ++this.turn
    const answer = await this.readInstance()
    if (turn !== this.turn || !answer || answer.state === 'FAILURE') return
    const row = answer.data?.[0]
    if (row) this.learn(row)
    // If there has never been a row for the process, another read wouldn't find one either: the step is not stale.
    this.isStepStale = !row && 'step_no' in this.instanceInfo
  }

  /** Reads the step again if it is stale. Resolves to false if that fails. */
  async learnStep(): Promise<boolean> {
    if (this.isStepStale) await this.loadProcInstanceDataInfo()
    return !this.isStepStale
  }

  /** The step was read more than five minutes ago. It may have been decided since, on another device. */
  get isStepOld(): boolean {
    return Date.now() - this.readAt > 5 * 60 * 1000
  }

  /**
   * Starts a process with the data of `query`, or resubmits one that was sent back. Shows the outcome as a toast, and
   * returns the answer only on "SUCCESS". If there was no response, a retry first looks for the application.
   */
  async runProcAdd(
    query: Query,
    { entered, comparable, keepsAnswer }: Application,
    procName?: string,
    resubmission?: { proc_instance_no: string; biz_no?: string },
  ): Promise<Response | undefined> {
    const { proc_instance_no, biz_no } = resubmission ?? {}
    // The step tells later whether a resubmission without a response has arrived, so it must be known before sending.
    if (resubmission && !this.place) await this.loadProcInstanceDataInfo()
    const request: Query = {
      ...query,
      interfaceName: 'add',
      queryMethod: 'startProc',
      data: resubmission ? { ...query.data, biz_no } : query.data,
      proc_name: procName || this.instanceInfo.proc_name,
      proc_instance_no,
    }
    const own = reading(anyTable(String(query.serviceName)), [], { proc_data_type: 'mine' })
    const once: Once = proc_instance_no
      ? {
          // In each round the user can resubmit only once, whatever they have corrected.
          what: `process ${proc_instance_no} handed in ${textOf(this.instanceInfo.round)}`,
          note: this.place,
          find: (attempt) => this.findHandedIn(attempt),
        }
      : { note: traceOf(comparable), find: (attempt) => findLost(this.app.api, own, attempt) }
    const { isStored, answer } = await write(this.app, request, {
      successBy: 'state',
      silenceTip: '没有收到答复，请先查看申请是否已经提交',
      once: { ...once, entered },
      keepsAnswer,
    })
    if (!isStored || !answer) return undefined
    if (!resubmission) {
      this.proc_instance_no = answer.proc_instance_no ?? ''
      this.biz_no = answer.biz_no ?? ''
      this.baseId = answer.ids?.[0]?.id ?? this.baseId
    }
    this.app.api.presentToast(answer.resultMessage)
    return answer
  }

  /** The position of the process when it was last read; undefined if no step is known. */
  get place(): Row | undefined {
    const { round, step_no, is_finsh } = this.instanceInfo
    return step_no === undefined ? undefined : { round, step_no, is_finsh }
  }

  /** Finds out whether an attempt at a step has arrived: if so, the process has moved on. */
  async findStep({ note }: Pick<Attempt, 'note'>): Promise<Finding> {
    if (note?.step_no === undefined) return 'unclear'
    const answer = await this.readInstance()
    if (!answer) return undefined
    const row = answer.data?.[0]
    if (!row) return 'unclear'
    this.learn(row)
    if (isSamePlace(row, note)) return 'absent'
    return { answer: { state: 'SUCCESS', resultMessage: '提交成功' } }
  }

  private learn(row: RowOf<'srv_proc_instance_service'>) {
    this.instanceInfo = row
    this.readAt = Date.now()
  }

  /**
   * Finds out whether a resubmission has arrived: it would have started a new round. If the application waits for the
   * applicant in the old round, an approver still had it when the resubmission was sent, and has returned it since.
   */
  private async findHandedIn(attempt: Attempt): Promise<Finding> {
    const found = await this.findStep(attempt)
    const { round, step_no } = this.instanceInfo
    const isWaiting = Number(step_no) === -1 && isSameText(round, attempt.note?.round)
    return typeof found === 'object' && isWaiting ? 'absent' : found
  }

  /**
   * Finds out what became of the user's decision on a step. If it has arrived, the step has a record of this user with
   * the same result. If there is none and the process has moved on, another user has decided. The decision must not be
   * sent again then, because it would count for the next step.
   */
  async findDecision(attempt: Lost): Promise<Finding> {
    const { step_no, proc_result, user_disp } = attempt.note ?? {}
    const records = await this.loadProcRecordListData()
    if (!records) return undefined
    const own = records.filter(
      (record) => isSameText(record.step_no, step_no) && record.user_disp === user_disp,
    )
    const decision = lostRow(own, { proc_result }, attempt)
    const step = await this.findStep(attempt)
    if (!step) return undefined
    // The step may have come back to the user. Then the record belongs to an earlier decision.
    if (step === 'absent') {
      const right = await this.readRight()
      if (right?.approval === 'yes') return 'absent'
      if (!right?.approval && right?.state !== 'SUCCESS') return undefined // a refusal, or the answer of a gateway
    }
    if (typeof decision === 'object') return { answer: { state: 'SUCCESS', resultMessage: '审批成功' } }
    if (typeof step !== 'object') return decision === 'absent' ? step : 'unclear'
    return decision === 'absent' ? { answer: { state: 'FAILURE', resultMessage: decidedByOther } } : 'unclear'
  }

  /** Sends an approval without a decision, and ignores the answer. Unused: approval screens build their own request. */
  async runProcAapproval(serviceName: string): Promise<void> {
    await this.app.api.post({
      serviceName,
      interfaceName: 'add',
      queryMethod: 'approval',
      action_type: 'submit',
      data: {},
      biz_data: {},
    })
  }

  /** Switches to another process and reads all its data in parallel. No screen uses this. */
  async loadProcAllData(proc_instance_no: string, biz_no: string) {
    Object.assign(this, { proc_instance_no, biz_no })
    if (!proc_instance_no) return undefined
    const [records, users] = await Promise.all([
      this.loadProcRecordListData(),
      this.loadProcNodeUserList(),
      this.loadProcNodeListData(),
      this.loadProcIsReadOrWrite(),
    ])
    return { records, users }
  }

  /**
   * Returns the business record of a process: {} when there is none, undefined without an answer or after a refusal.
   */
  async loadProcBaseDataInfo(
    service: string,
    proc_instance_no: Value,
    biz_no?: Value,
  ): Promise<Row | undefined> {
    const condition = [eq('proc_instance_no', proc_instance_no), ...(biz_no ? [eq('biz_no', biz_no)] : [])]
    const rows = await this.rows(reading(anyTable(service), condition))
    return rows && (rows[0] ?? {})
  }

  /** Returns every decision so far, the oldest first; undefined without an answer or after a refusal. */
  loadProcRecordListData(): Promise<RowOf<'srv_proc_record_service'>[] | undefined> {
    const condition = [eq('proc_instance_no', this.proc_instance_no)]
    return this.rows(reading('srv_proc_record_service', condition, { order: [asc('create_time')] }))
  }

  /** Returns the users who can decide the current step; undefined without an answer or after a refusal. */
  loadProcNodeUserList(): Promise<RowOf<'srv_sys_proc_node_user'>[] | undefined> {
    return this.rows(reading('srv_sys_proc_node_user', [eq('proc_instance_no', this.proc_instance_no)]))
  }

  async loadProcNodeListData(): Promise<void> {
    const condition = [eq('proc_instance_no', this.proc_instance_no)]
    const rows = await this.rows(reading('srv_approval_proc_img', condition, { order: [asc('step_no')] }))
    if (rows?.length) this.procNodeList = rows
  }

  /** Must be called after the instance was read, because that names the process. */
  async loadProcNodeEngineListData(): Promise<void> {
    const condition = [eq('proc_name', this.instanceInfo.proc_name)]
    const rows = await this.rows(reading('srv_proc_engine_service', condition, { order: [asc('step_no')] }))
    if (rows?.length) this.procNodeEngineList = rows
  }

  /** Returns the records that were written at one step, the newest first. */
  async loadProcNodeEngineBaseInfo(stepNo: number, engineBizNo: string): Promise<Row[] | undefined> {
    const service = this.procNodeEngineList.findLast(
      ({ step_no }) => Number(step_no) === stepNo,
    )?.biz_add_service
    if (!service) return []
    return this.rows(reading(anyTable(String(service)), [eq('biz_no', engineBizNo)], { order: [desc('id')] }))
  }

  private readRight() {
    const condition = [eq('proc_instance_no', this.proc_instance_no), eq('is_finsh', '0')]
    return this.app.api.post(reading('srv_to_be_done', condition, { queryMethod: 'procAuthority' }))
  }

  private readInstance() {
    const condition = [eq('proc_instance_no', this.proc_instance_no), eq('biz_no', this.biz_no)]
    return this.app.api.select(reading('srv_proc_instance_service', condition, { order: [desc('round')] }))
  }

  private async rows<Found extends Row>(query: Query<Found>): Promise<Found[] | undefined> {
    const answer = await this.app.api.select(query)
    return isAnswered(answer) ? (answer.data ?? []) : undefined
  }
}

const decidedByOther = '这一步已由他人处理，您的审批没有生效'

const isSamePlace = (one: Row, other: Row) =>
  ['round', 'step_no', 'is_finsh'].every((name) => isSameText(one[name], other[name]))

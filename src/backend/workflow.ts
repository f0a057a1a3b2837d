import { reactive } from 'vue'
import { eq, reading, type Query, type Response, type Row } from './records'
import type { Services } from './services'

/** Starts a process for one screen and follows it. Every screen that works with a process has its own. */
export class ProcServ {
  proc_instance_no = ''
  biz_no = ''
  /** Its `approval` is "yes" when the user may decide the current step. */
  procAuthorityInfo: Row = {}
  /** The latest round of the process: `proc_name`, `step_no` (-1 when sent back to the applicant), `is_finsh`. */
  instanceInfo: Row = {}
  /** The process is being read anew, or that read failed: `instanceInfo` may name an earlier step, or none. */
  isStepStale = false
  private turn = 0

  constructor(private app: Pick<Services, 'api'>) {
    return reactive(this) as this
  }

  /** Asks whether the user may decide the current step, then which step that is. */
  async loadProcIsReadOrWrite(): Promise<void> {
    if (!this.proc_instance_no) return
    this.isStepStale = !!this.biz_no // without it no step is ever read
    const turn = ++this.turn
    const answer = await this.app.api.post(
      reading('srv_to_be_done', [eq('proc_instance_no', this.proc_instance_no), eq('is_finsh', '0')], {
        queryMethod: 'procAuthority',
      }),
    )
    if (turn !== this.turn) return
    if (answer) this.procAuthorityInfo = answer
    await this.loadProcInstanceDataInfo()
  }

  async loadProcInstanceDataInfo(): Promise<void> {
    if (!this.proc_instance_no || !this.biz_no) return // a read without its key could answer with any process
    const turn = ++this.turn
    const condition = [eq('proc_instance_no', this.proc_instance_no), eq('biz_no', this.biz_no)]
    const rows = await this.rows(
      reading('srv_proc_instance_service', condition, { order: [{ colName: 'round', orderType: 'desc' }] }),
    )
    if (turn !== this.turn || !rows?.[0]) return
    this.instanceInfo = rows[0]
    this.isStepStale = false
  }

  /**
   * Starts a process with the data of `query`, or resubmits one that was sent back. Shows the outcome as a
   * toast, and returns the answer only on "SUCCESS".
   */
  async runProcAdd(
    query: Query,
    resubmission?: { proc_instance_no: string; biz_no?: string },
    procName?: string,
  ): Promise<Response | undefined> {
    const { proc_instance_no, biz_no } = resubmission ?? {}
    const { api } = this.app
    // The name of the process comes with the instance row, whose first read may have been lost.
    if (resubmission && !procName && !this.instanceInfo.proc_name) await this.loadProcInstanceDataInfo()
    const answer = await api.post({
      ...query,
      interfaceName: 'add',
      queryMethod: 'startProc',
      data: resubmission ? { ...query.data, biz_no } : query.data,
      proc_name: procName || this.instanceInfo.proc_name,
      proc_instance_no,
    })
    // The request may have arrived, so a retry could apply twice.
    if (!answer) return void api.presentToast('没有收到答复，请先查看申请是否已经提交')
    if (answer.state !== 'SUCCESS') return void api.presentToast(answer.resultMessage || '操作失败')
    if (!resubmission) {
      this.proc_instance_no = answer.proc_instance_no ?? ''
      this.biz_no = answer.biz_no ?? ''
    }
    api.presentToast(answer.resultMessage)
    return answer
  }

  /** The business record of a process: {} when there is none, undefined without an answer. */
  async loadProcBaseDataInfo(
    service: string,
    proc_instance_no: string,
    biz_no: string,
  ): Promise<Row | undefined> {
    const condition = [eq('proc_instance_no', proc_instance_no), eq('biz_no', biz_no)]
    const rows = await this.rows(reading(service, condition))
    return rows && (rows[0] ?? {})
  }

  /** Every decision so far, the oldest first; undefined without an answer. */
  loadProcRecordListData(): Promise<Row[] | undefined> {
    const condition = [eq('proc_instance_no', this.proc_instance_no)]
    return this.rows(
      reading('srv_proc_record_service', condition, {
        order: [{ colName: 'create_time', orderType: 'asc' }],
      }),
    )
  }

  /** Who can decide the current step. */
  async loadProcNodeUserList(): Promise<Row[]> {
    const condition = [eq('proc_instance_no', this.proc_instance_no)]
    return (await this.rows(reading('srv_sys_proc_node_user', condition))) ?? []
  }

  private async rows(query: Query): Promise<Row[] | undefined> {
    const answer = await this.app.api.post(query)
    return answer && (answer.data ?? [])
  }
}

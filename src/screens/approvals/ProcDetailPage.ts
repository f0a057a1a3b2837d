import { eq, reading } from '../../backend/records'
import { ProcServ } from '../../backend/workflow'
import type { ListStatus } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import { handlersOf, isRunning, progressOf, type Progress } from './progress'
import type { Decision } from './tables'

/** How far a process is, and who decided what. */
export class ProcDetailPage extends Screen {
  tab = 'chart'
  chartStatus: ListStatus = 'loading'
  recordsStatus: ListStatus = 'loading'
  steps: Progress[] = []
  procRecodeList: Decision[] = []
  /** The users who can decide the current step; absent once the process has ended. */
  userhand?: string[]
  private procServ = new ProcServ(this.app)

  /** The status of the visible tab: the history doesn't depend on the chart. */
  get status(): ListStatus {
    return this.tab === 'records' ? this.recordsStatus : this.chartStatus
  }

  override ionViewDidLoad() {
    const { proc_instance_no = '', biz_no = '' } = this.navParams.data
    Object.assign(this.procServ, { proc_instance_no, biz_no })
    void this.initfn()
  }

  async initfn(): Promise<void> {
    const { procServ } = this
    if (!procServ.proc_instance_no) return void (this.chartStatus = this.recordsStatus = 'list')
    const isWanted = this.asking('progress')
    this.chartStatus = 'loading'
    const [records, chart, users] = await Promise.all([
      this.getProcrecord(isWanted),
      this.nodeselect(),
      procServ.loadProcNodeUserList(),
      procServ.loadProcInstanceDataInfo(),
    ])
    if (!isWanted()) return
    // Without the decision records, finished steps would look unreached.
    if (!records || !chart?.data) {
      this.chartStatus = 'catch'
      if (!chart?.data) this.api.mention(chart?.resultMessage)
      return
    }
    this.chartStatus = 'list'
    this.steps = progressOf(chart, records, procServ.instanceInfo)
    if (chart.data.length && isRunning(chart)) this.userhand = handlersOf(users)
  }

  /** The history shows as soon as it arrives, and stays while the chart is retried. */
  private async getProcrecord(isWanted: () => boolean): Promise<Decision[] | undefined> {
    if (this.recordsStatus === 'catch') this.recordsStatus = 'loading'
    const records = await this.procServ.loadProcRecordListData()
    if (!isWanted()) return undefined
    if (records) this.procRecodeList = records
    this.recordsStatus = records || this.procRecodeList.length ? 'list' : 'catch'
    return records
  }

  private nodeselect() {
    return this.api.post(reading('srv_flow_chart', [eq('proc_instance_no', this.procServ.proc_instance_no)]))
  }
}

import { eq, reading, type Response, type Row } from '../../backend/records'
import { ProcServ } from '../../backend/workflow'
import type { ListStatus } from '../../ui/PagedList'
import { Screen } from '../../ui/Screen'
import { handlersOf, isRunning, progressOf, type Progress } from './progress'

/** How far a process is, and who decided what. */
export class ProcDetailPage extends Screen {
  tab = 'chart'
  status: ListStatus = 'loading'
  steps: Progress[] = []
  procRecodeList: Row[] = []
  /** Who can decide now; absent once the process has ended. */
  userhand?: string[]
  private procServ = new ProcServ(this.app)

  override ionViewDidLoad() {
    const { proc_instance_no = '', biz_no = '' } = this.navParams.data
    Object.assign(this.procServ, { proc_instance_no, biz_no })
    void this.initfn()
  }

  async initfn(): Promise<void> {
    const { procServ } = this
    if (!procServ.proc_instance_no) return void (this.status = 'list')
    this.status = 'loading'
    const [records, chart, users] = await Promise.all([
      procServ.loadProcRecordListData(),
      this.nodeselect(),
      procServ.loadProcNodeUserList(),
      procServ.loadProcInstanceDataInfo(),
    ])
    // Without the records, steps that were decided long ago would look as if nobody had reached them.
    if (!records || !chart?.data) {
      this.status = 'catch'
      return this.api.presentToast(chart?.resultMessage)
    }
    this.status = 'list'
    this.procRecodeList = records
    this.steps = progressOf(chart, records, procServ.instanceInfo)
    if (chart.data.length && isRunning(chart)) this.userhand = handlersOf(users)
  }

  private nodeselect(): Promise<Response | undefined> {
    return this.api.post(reading('srv_flow_chart', [eq('proc_instance_no', this.procServ.proc_instance_no)]))
  }
}

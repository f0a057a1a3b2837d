import { itself } from '../../backend/Fact'
import { eq, reading } from '../../backend/records'
import { ProcServ } from '../../backend/workflow'
import { Screen } from '../../ui/screen/Screen'
import { handlersOf, isRunning, progressOf, type Progress } from './progress'

interface Chart {
  steps: Progress[]
  isRunning: boolean
}

/** The progress of a process, and its past decisions. */
export class ProcDetailPage extends Screen<'ProcDetailPage'> {
  tab = 'chart'
  private procServ = new ProcServ(this.app)
  /** The past decisions. `readChart` reads them, because the chart needs them. They show even if the chart fails. */
  records = this.shows(() => this.procServ.loadProcRecordListData(), {
    as: itself,
    isOnDemand: true,
    retry: () => this.chart.refresh(), // if the records have failed, the chart has failed too
  })
  /** The users who can decide the current step. */
  handlers = this.shows(() => this.procServ.loadProcNodeUserList(), { as: handlersOf, isOnDemand: true })
  chart = this.shows((_, isWanted) => this.readChart(isWanted), { as: itself })

  private async readChart(isWanted: () => boolean): Promise<Chart | undefined> {
    const { records, handlers, procServ } = this
    const { proc_instance_no = '', biz_no = '' } = this.navParams.data
    if (!proc_instance_no) {
      records.set([])
      return { steps: [], isRunning: false }
    }
    Object.assign(procServ, { proc_instance_no, biz_no })
    void handlers.refresh()
    const [, chart] = await Promise.all([
      records.refresh(),
      this.api.select(reading('srv_flow_chart', [eq('proc_instance_no', proc_instance_no)])),
      procServ.loadProcInstanceDataInfo(),
    ])
    if (isWanted() && !chart?.data) this.api.mention(chart?.resultMessage)
    // Without the decision records, finished steps would look unreached.
    if (!chart?.data || records.hasFailed) return undefined
    return {
      steps: progressOf(chart, records.value ?? [], procServ.instanceInfo),
      isRunning: isRunning(chart),
    }
  }
}

import { textOf, type Row } from '../../backend/records'
import type { Services } from '../../backend/services'
import { waitForRead } from '../../backend/stage'
import { ProcServ } from '../../backend/workflow'
import { businessService, getProcName2DetailPage } from '../../campus/approval/processes'
import type { Screen } from '../../ui/screen/Screen'
import type { WorkItem } from './tables'

/** Processes that can't be opened from the work hub, with a message that names the right menu entry. */
const elsewhere: Record<string, string> = { 'proc-tch-piano-room-apply': '请在“琴房预定”中处理' }

/** Opens the detail screen for the record of a work item. */
export async function openProcess(hub: Screen, item: WorkItem): Promise<void> {
  const { app, api } = hub
  const isWanted = hub.asking('process')
  const screen = getProcName2DetailPage(await app.login.getSchool())[textOf(item.proc_name)]
  const record = screen ? await recordOf(app, item) : {}
  if (!record || !isWanted()) return
  if (!screen || !Object.keys(record).length)
    return api.presentToast(elsewhere[textOf(item.proc_name)] ?? '该业务请在PC端处理')
  await api.nativeOpenPage(screen, { ...record, previousPage: hub })
}

/**
 * Returns the record of a work item. A plain task has no process instance and is its own record. For all other items,
 * the item's `id` is not the record's `id`.
 */
async function recordOf(app: Services, item: WorkItem): Promise<Row | undefined> {
  const { proc_name, proc_instance_no, biz_no } = item
  if (!proc_instance_no) return item
  const service = businessService(textOf(proc_name))
  const read = new ProcServ(app).loadProcBaseDataInfo(service, proc_instance_no, biz_no)
  return waitForRead(app.stage, read)
}

import type { RowOf } from '../../backend/tables'
import { ownState } from '../../runtime'

/** What was decided on the shown application, the latest first. */
export const decided = ownState(() => ({ decisions: [] as RowOf<'srv_proc_record_service'>[] }))

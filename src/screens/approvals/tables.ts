import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_flow_chart: 'step_no' | 'node_name'
  }
}

export type Decision = RowOf<'srv_proc_record_service'>
export type Step = RowOf<'srv_flow_chart'>
/** A row of the work hub: a to-do item or an application of the user. */
export type WorkItem = RowOf<'srv_to_be_done_t'>

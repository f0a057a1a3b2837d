// The functions and types that declare screens.
export { say } from './actions'
export { after, cut, plain } from './cards'
export * from './columns'
export { generated } from './kinds/family'
export { entry, lines, plainAdd, processAdd, toProcDetail } from './kinds/forms'
export { plainList, processList, reset, rows } from './kinds/lists'
export {
  ownId,
  parts,
  plainDetail,
  plainUpdate,
  processAndRecord,
  processDetail,
  processUpdate,
  procInfoLink,
} from './kinds/records'
export * from './marks'
export { ownState } from './ownState'

export type { Actions, FieldOf } from './kinds/family'
export type { Tab } from './kinds/lists'
export type * from './metadata'

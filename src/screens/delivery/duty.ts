import { ownState } from '../../runtime'

/** Whether the courier is on duty, and whether they already carry several orders. */
export const duty = ownState(() => ({ isOn: false, isBusy: false }))

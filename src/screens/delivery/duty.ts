import { ownState } from '../../runtime'

/** Whether the courier of the console is on duty, and whether he has parcels at hand already. */
export const duty = ownState(() => ({ isOn: false, isBusy: false }))

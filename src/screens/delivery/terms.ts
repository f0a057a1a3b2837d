import { ownState } from '../../runtime'

/** Whether the applicant has accepted the terms. */
export const terms = ownState(() => ({ areAccepted: false }))

import { ownState } from '../../runtime'

/** The terms that an applicant accepts. */
export const terms = ownState(() => ({ areAccepted: false }))

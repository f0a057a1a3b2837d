import { Screen } from '../../ui/screen/Screen'

/** The main screen for the owner of a stall. Each tab is a separate screen. */
export class merchantDishesTabs extends Screen {}

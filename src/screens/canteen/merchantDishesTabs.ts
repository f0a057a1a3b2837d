import { Screen } from '../../ui/screen/Screen'

/** A stall owner's workplace. Each of its tabs is a screen that stands by itself. */
export class merchantDishesTabs extends Screen {}

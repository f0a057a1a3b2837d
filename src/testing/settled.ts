// Saved on import, because a test may install fake timers later.
const realTimeout = setTimeout

/** Waits until all pending work is done, except what waits for a timer or a held answer. */
export const settled = () => new Promise<void>((resolve) => realTimeout(resolve))

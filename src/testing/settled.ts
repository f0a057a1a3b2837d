// Taken on import, so that it also works in tests with fake timers.
const realTimeout = setTimeout

/** Waits until all pending work is done, except what waits for a timer or a held answer. */
export const settled = () => new Promise<void>((resolve) => realTimeout(resolve))

/** A queue of its own: each work begins once the one before has ended, whatever has become of that. */
export function queue() {
  let last: Promise<unknown> = Promise.resolve()
  return function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const end = last.then(work)
    last = end.catch(() => {})
    return end
  }
}

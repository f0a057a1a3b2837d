/** Creates a queue that runs async functions one after another, even if one of them fails. */
export function queue() {
  let last: Promise<unknown> = Promise.resolve()
  return function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const end = last.then(work)
    last = end.catch(() => {})
    return end
  }
}

/**
 * A slip is an error in a declaration, such as an expression that throws. Tests and the dev server get it thrown
 * at once. In the built app the caller goes on with its safe choice, and the error is reported as uncaught.
 */
export function reportSlip(error: unknown): void {
  if (import.meta.env.DEV) throw error
  setTimeout(() => {
    throw error
  })
}

/** The value of `work`, or `safe` after a slip. */
export function orElse<Value>(safe: Value, work: () => Value): Value {
  try {
    return work()
  } catch (error) {
    reportSlip(error)
    return safe
  }
}

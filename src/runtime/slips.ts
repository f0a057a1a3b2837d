/**
 * Reports a slip, which is a bug in a declaration, such as an expression that throws. In tests and on the dev server it
 * is thrown at once. In the built app the caller goes on with a safe default, and the error is reported as uncaught.
 */
export function reportSlip(error: unknown): void {
  if (import.meta.env.DEV) throw error
  setTimeout(() => {
    throw error
  })
}

/** Returns the result of `work`. If that throws, reports the error and returns `safe`. */
export function orElse<Value>(safe: Value, work: () => Value): Value {
  try {
    return work()
  } catch (error) {
    reportSlip(error)
    return safe
  }
}

/**
 * The events by name, each with the type of its payload. An area adds its own:
 * `declare module '../../backend/events' { interface Events { … } }`.
 */
export interface Events {
  /** There are unread notices. */
  toNotice: void
  /** There are no unread notices. */
  noNotice: void
  /** A poll has found unread notices. */
  notice_arrived_tolist: void
  /** The user has read a notice or confirmed its receipt, so the lists of notices must be read again. */
  notice_detail_tolist: void
  /** The user is signed in again, after a background login or by hand. */
  signed_in: void
  /** The home menu has been loaded, or loading it has failed. */
  menu_settled: void
}

export type React<Name extends keyof Events> = (payload: Events[Name]) => void

export class EventBus {
  private listeners = new Map<keyof Events, Set<React<never>>>()

  /** Returns the function that unsubscribes. */
  subscribe<Name extends keyof Events>(name: Name, react: React<Name>): () => void {
    const listeners = this.listeners.get(name) ?? new Set()
    this.listeners.set(name, listeners.add(react))
    return () => listeners.delete(react)
  }

  publish<Name extends keyof Events>(
    name: Name,
    ...[payload]: Events[Name] extends void ? [] : [Events[Name]]
  ) {
    for (const react of [...(this.listeners.get(name) ?? [])]) react(payload as never)
  }
}

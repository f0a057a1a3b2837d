import { shallowRef } from 'vue'

/** Something that a session learns once. Whoever needs it asks until it is known, however often an answer gets lost. */
export class Known<Value> {
  private kept = shallowRef<Value>()
  private reading?: Promise<Value | undefined>

  /** `read` resolves to undefined without an answer. */
  constructor(private read: () => Promise<Value | undefined>) {}

  /** What is known at this moment. Views that show it redraw with it. */
  get value(): Value | undefined {
    return this.kept.value
  }

  set value(value: Value | undefined) {
    this.kept.value = value
  }

  /** Waits for the read that is under way, or starts one. Undefined when it got no answer. */
  async get(): Promise<Value | undefined> {
    return this.value ?? this.reading ?? this.renew()
  }

  /** Reads it anew. Without an answer the earlier value stays. */
  renew(): Promise<Value | undefined> {
    const reading = this.read()
      .then((value) => {
        if (value !== undefined) this.value = value
        return value
      })
      .finally(() => {
        if (this.reading === reading) this.reading = undefined
      })
    return (this.reading = reading)
  }

  forget() {
    this.value = this.reading = undefined
  }
}

import { shallowReactive } from 'vue'

/** Something that a session learns once. Whoever needs it asks until it is known, however often an answer gets lost. */
export class Known<Value> {
  /** Undefined until it is known. */
  value?: Value = undefined
  private reading?: Promise<Value | undefined> = undefined

  /** `read` resolves to undefined without an answer. */
  constructor(private read: () => Promise<Value | undefined>) {
    return shallowReactive(this)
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

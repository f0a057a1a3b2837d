import type { Once, Remember, Send } from './attempts'
import { longPatience, noAnswerToRead } from './http'
import { hasValue, says, type Query, type Response } from './records'
import type { Services } from './services'

// Sends a write and tells the user its outcome.

export { noAnswerToRead, type Once, type Remember, type Send }
/** Asks the user to look first: the write may have arrived, and a second one would be stored too. */
export const noAnswerToWrite = '没有收到答复，请先查看是否已经提交'
export const withoutKey = '禁止无条件修改操作！'

/** The services that a write needs. Every screen's `app` has them. */
export type Desk = Pick<Services, 'api' | 'attempts' | 'notebook'>

export interface WriteOptions {
  /** The key that must say "SUCCESS", or a function that judges the answer (undefined if the outcome is unclear). */
  successBy?: 'state' | 'resultCode' | ((answer: Response) => boolean | undefined)
  /** Shown after a success whose answer has no message. Without it a success is silent. */
  completeTip?: string
  /** Shown after a refusal, instead of the server's message. */
  failureTip?: string
  /** Shown after a refusal without a message. */
  refusalTip?: string
  /** Shown if there was no clear answer, so the write may have been stored. */
  silenceTip?: string | (() => string)
  /**
   * For a write that must not be stored twice: it is noted until the user has seen its outcome, and looked for before a
   * repeat is sent. This is the default for additions; `false` is for those that may be repeated.
   */
  once?: Once | false
  /** Whether to keep the answer for ten minutes for an identical write: the user may have left before it arrived. */
  keepsAnswer?: () => boolean
}

export interface Outcome {
  isStored: boolean
  /** Undefined if there was no clear answer. */
  answer?: Response
}

/**
 * Sends a write. Tells the user if it was refused, got no response, or was not sent because its key has no value. A
 * write of several requests, such as a payment, is a function. It calls `remember` before each request that may carry
 * out the write.
 */
export async function write(
  { api, attempts }: Desk,
  change: Query | Send,
  {
    successBy,
    completeTip,
    failureTip,
    refusalTip = '操作失败',
    silenceTip = noAnswerToWrite,
    once = (typeof change === 'function' || /add/i.test(change.queryMethod)) && {},
    keepsAnswer = () => false,
  }: WriteOptions = {},
): Promise<Outcome> {
  const query = typeof change === 'function' ? undefined : change
  // A server ignores a condition without a value, so the change could affect every row.
  if (!(query?.condition ?? []).every(hasValue)) {
    api.presentToast(withoutKey)
    return { isStored: false }
  }
  const send: Send =
    typeof change === 'function'
      ? change
      : async (remember) => (await remember(), api.post(change, longPatience))
  const isHere = api.stay()
  const isMade = typeof successBy === 'function' ? successBy : outcomeIn(successBy)
  const silence = () => (typeof silenceTip === 'function' ? silenceTip() : silenceTip)
  const ending = { isMade, keepsAnswer, silence }
  // A command, such as the one that opens a valve, has conditions but no data, and need not wait for an earlier one.
  const isChange = query?.condition && (query.data || query.interfaceName === 'delete')
  const answer = once
    ? await attempts.once({ entered: query, table: query?.serviceName, ...once }, send, ending)
    : await (isChange ? attempts.change(query) : api.post(query!, longPatience))
  const isStored = answer && isMade(answer)
  if (!answer || isStored === undefined) {
    if (!once && isHere()) api.presentToast(silence()) // after a sign-out, the next user must not see this
    return { isStored: false }
  }
  if (!isStored) api.presentToast(failureTip ?? (answer.resultMessage || refusalTip))
  else if (completeTip && !answer.isTold) api.presentToast(answer.resultMessage || completeTip)
  return { isStored, answer }
}

/** Without `key`, both `state` and `resultCode` count: services differ in which of them holds the outcome. */
const outcomeIn = (key?: 'state' | 'resultCode') => (answer: Response) => {
  if (!answer.state && !answer.resultCode) return undefined
  return key ? answer[key] === 'SUCCESS' : says(answer, 'SUCCESS') && !says(answer, 'FAILURE')
}

import type { Once, Remember, Send } from './attempts'
import { longPatience, noAnswerToRead } from './http'
import { hasValue, says, type Query, type Response } from './records'
import type { Services } from './services'

// One write, and what the user reads about it.

export { noAnswerToRead, type Once, type Remember, type Send }
/** The write may have arrived all the same, and whoever sends it again would have it stored twice. */
export const noAnswerToWrite = '没有收到答复，请先查看是否已经提交'
export const withoutKey = '禁止无条件修改操作！'

/** What a write needs. Every screen's `app` has it. */
export type Desk = Pick<Services, 'api' | 'attempts' | 'notebook'>

export interface WriteOptions {
  /** Where "SUCCESS" counts in one key of the answer alone, or codes of the server's own tell, if anything does. */
  successBy?: 'state' | 'resultCode' | ((answer: Response) => boolean | undefined)
  /** Shown after a success whose answer has no message. Without it a success is silent. */
  completeTip?: string
  /** Shown after a refusal, in place of the server's words. */
  failureTip?: string
  /** Shown after a refusal that brings no message. */
  refusalTip?: string
  /** Shown without an answer, which is no refusal. */
  silenceTip?: string | (() => string)
  /**
   * What counts twice when it is sent twice is remembered until its outcome was seen, and looked for before a repeat.
   * An addition does by itself; `false` says that it may be repeated.
   */
  once?: Once | false
  /** Whether the answer stands in for the same write for another ten minutes, as where nobody was there to see it. */
  keepsAnswer?: () => boolean
}

export interface Outcome {
  isStored: boolean
  /** Nothing when no clear answer came. */
  answer?: Response
}

/**
 * Sends a change. A refusal and a missing answer are told to the user here, and that nothing is sent without its key.
 * What takes more than one request, such as a payment, is a function that `remember`s it before something leaves the phone.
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
  // Each condition of a hand-written change names what it is about: without its value it could reach every row.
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
  // Unlike a command, such as the valve's, which has no data.
  const isChange = query?.condition && (query.data || query.interfaceName === 'delete')
  const answer = once
    ? await attempts.once({ entered: query, table: query?.serviceName, ...once }, send, ending)
    : await (isChange ? attempts.change(query) : api.post(query!, longPatience))
  const isStored = answer && isMade(answer)
  if (!answer || isStored === undefined) {
    if (!once && isHere()) api.presentToast(silence()) // the next user has sent nothing
    return { isStored: false }
  }
  if (!isStored) api.presentToast(failureTip ?? (answer.resultMessage || refusalTip))
  else if (completeTip && !answer.isTold) api.presentToast(answer.resultMessage || completeTip)
  return { isStored, answer }
}

/** By default either key may say so: services differ in which of them holds the outcome. */
const outcomeIn = (key?: 'state' | 'resultCode') => (answer: Response) => {
  if (!answer.state && !answer.resultCode) return undefined
  return key ? answer[key] === 'SUCCESS' : says(answer, 'SUCCESS') && !says(answer, 'FAILURE')
}

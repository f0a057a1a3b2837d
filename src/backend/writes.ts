import { noAnswerToWrite, type OnceOptions } from './attempts'
import { longPatience } from './http'
import { needsValue, says, textOf, type Query, type Response } from './records'
import type { Services } from './services'

// One write, and what the user reads about it.

export { noAnswerToWrite }
export const noAnswerToRead = '没有收到答复，请稍候再试'
export const withoutKey = '禁止无条件修改操作！'

/** What a write needs. Every screen's `app` has it. */
export type Desk = Pick<Services, 'api' | 'attempts'>

export interface WriteOptions {
  /** The key of the answer that must say "SUCCESS". By default either may, unless the other says "FAILURE". */
  successBy?: 'state' | 'resultCode'
  /** Shown after a success whose answer has no message. Without it a success is silent. */
  completeTip?: string
  /** Shown after a refusal, and without an answer to a change, in place of the usual words. */
  failureTip?: string
  /** Shown after a refusal that brings no message. */
  refusalTip?: string
  /** Shown without an answer to a change, also where a refusal has its `failureTip`. */
  silenceTip?: string
  /**
   * For a write that counts twice when it is sent twice: what a person would call the same. It is then remembered
   * until a clear answer, and looked for before a repeat.
   */
  once?: Once
}

export interface Once extends OnceOptions<Response> {
  what: string
}

export interface Outcome {
  isStored: boolean
  /** Nothing when no clear answer came. */
  answer?: Response
}

/** Sends a change. A refusal and a missing answer are told to the user here, and that nothing is sent without its key. */
export async function write(
  { api, attempts }: Desk,
  query: Query,
  {
    successBy,
    completeTip,
    failureTip,
    refusalTip = '操作失败',
    silenceTip = failureTip ?? noAnswerToWrite,
    once,
  }: WriteOptions = {},
): Promise<Outcome> {
  if (lacksKey(query)) {
    api.presentToast(withoutKey)
    return { isStored: false }
  }
  const answer = once
    ? await attempts.once(once.what, () => api.post(query, longPatience), once)
    : await api.post(query)
  if (!answer?.state && !answer?.resultCode) {
    if (!once) api.presentToast(silenceTip)
    return { isStored: false }
  }
  const isStored = successBy
    ? answer[successBy] === 'SUCCESS'
    : says(answer, 'SUCCESS') && !says(answer, 'FAILURE')
  if (!isStored) api.presentToast(failureTip ?? (answer.resultMessage || refusalTip))
  else if (completeTip) api.presentToast(answer.resultMessage || completeTip)
  return { isStored, answer }
}

/** Every condition of a hand-written change names what it is about. Without its value it could reach every row. */
export const lacksKey = ({ condition = [] }: Query) =>
  condition.some((rule) => needsValue(rule) && !textOf(rule.value))

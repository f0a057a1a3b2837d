import { noAnswerToWrite, type OnceOptions } from './attempts'
import { longPatience } from './http'
import { says, type Query, type Response } from './records'
import type { Services } from './services'

// One write, and what the user reads about it.

export { noAnswerToWrite }
export const noAnswerToRead = '没有收到答复，请稍候再试'

/** What a write needs. Every screen's `app` has it. */
export type Desk = Pick<Services, 'api' | 'attempts'>

export interface WriteOptions {
  /** The key of the answer that must say "SUCCESS". By default either may, unless the other says "FAILURE". */
  successBy?: 'state' | 'resultCode'
  /** Shown after a success whose answer has no message. Without it a success is silent. */
  completeTip?: string
  /** Shown after a refusal, and without an answer to a change, in place of the usual words. */
  failureTip?: string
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

/** Sends a change. A refusal and a missing answer are told to the user here. */
export async function write(
  { api, attempts }: Desk,
  query: Query,
  { successBy, completeTip, failureTip, once }: WriteOptions = {},
): Promise<Outcome> {
  const answer = once
    ? await attempts.once(once.what, () => api.post(query, longPatience), once)
    : await api.post(query)
  if (!answer?.state && !answer?.resultCode) {
    if (!once) api.presentToast(failureTip ?? noAnswerToWrite)
    return { isStored: false }
  }
  const isStored = successBy
    ? answer[successBy] === 'SUCCESS'
    : says(answer, 'SUCCESS') && !says(answer, 'FAILURE')
  if (!isStored) api.presentToast(failureTip ?? (answer.resultMessage || '操作失败'))
  else if (completeTip) api.presentToast(answer.resultMessage || completeTip)
  return { isStored, answer }
}

import { markOf, noAnswerToWrite, type OnceOptions } from './attempts'
import { longPatience, noAnswerToRead } from './http'
import { needsValue, says, textOf, type Query, type Response } from './records'
import type { Services } from './services'

// One write, and what the user reads about it.

export { noAnswerToRead, noAnswerToWrite }
export const withoutKey = '禁止无条件修改操作！'

/** What a write needs. Every screen's `app` has it. */
export type Desk = Pick<Services, 'api' | 'attempts' | 'notebook'>

export interface WriteOptions {
  /** The key of the answer that must say "SUCCESS". By default either may, unless the other says "FAILURE". */
  successBy?: 'state' | 'resultCode'
  /** Shown after a success whose answer has no message. Without it a success is silent. */
  completeTip?: string
  /** Shown after a refusal, in place of the server's words. */
  failureTip?: string
  /** Shown after a refusal that brings no message. */
  refusalTip?: string
  /** Shown without an answer, which is no refusal. */
  silenceTip?: string
  /**
   * What counts twice when it is sent twice is remembered until its outcome was seen, and looked for before a repeat.
   * An addition does by itself; `false` says that it may be repeated.
   */
  once?: Once | false
  /** In place of the usual timeout, for a change that must not be repeated while it may still arrive. */
  wait?: number
  /** Whether anybody is still there to see the answer. */
  isSeen?: () => boolean
}

export interface Once extends OnceOptions<Response> {
  /**
   * What it is about. By default there is only one of it, such as "receipt of P7"; `isUnique: false` says otherwise.
   * Without a name, a write is known by all that it sends.
   */
  what?: string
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
    silenceTip = noAnswerToWrite,
    once = /add/i.test(query.queryMethod) && {},
    wait,
    isSeen,
  }: WriteOptions = {},
): Promise<Outcome> {
  if (lacksKey(query)) {
    api.presentToast(withoutKey)
    return { isStored: false }
  }
  const isMade = (answer: Response) =>
    successBy ? answer[successBy] === 'SUCCESS' : says(answer, 'SUCCESS') && !says(answer, 'FAILURE')
  const table = String(query.serviceName)
  const answer = once
    ? await attempts.once(once.what ?? table, () => api.post(query, longPatience), {
        table,
        sent: markOf(query),
        isUnique: !!once.what,
        isMade,
        isSeen,
        silence: silenceTip,
        ...once,
      })
    : await api.post(query, wait)
  if (!answer?.state && !answer?.resultCode) {
    if (!once) api.presentToast(silenceTip)
    return { isStored: false }
  }
  const isStored = isMade(answer)
  if (!isStored) api.presentToast(failureTip ?? (answer.resultMessage || refusalTip))
  else if (completeTip) api.presentToast(answer.resultMessage || completeTip)
  return { isStored, answer }
}

/** Every condition of a hand-written change names what it is about. Without its value it could reach every row. */
export const lacksKey = ({ condition = [] }: Query) =>
  condition.some((rule) => needsValue(rule) && !textOf(rule.value))

import type { Api } from './api'
import { says, type Query, type Response } from './records'

// One write, and what the user reads about it.

export const noAnswerToRead = '没有收到答复，请稍候再试'
/** The write may have arrived all the same, and whoever sends it again would have it stored twice. */
export const noAnswerToWrite = '没有收到答复，请先查看是否已经提交'

export interface WriteOptions {
  /** The key of the answer that must say "SUCCESS". By default either may, unless the other says "FAILURE". */
  successBy?: 'state' | 'resultCode'
  /** Shown after a success whose answer has no message. Without it a success is silent. */
  completeTip?: string
  /** Shown after a refusal and without an answer, in place of the usual words. */
  failureTip?: string
}

export interface Outcome {
  isStored: boolean
  /** Nothing when no clear answer came. */
  answer?: Response
}

/** Sends a change. A refusal and a missing answer are told to the user here. */
export async function write(
  api: Api,
  query: Query,
  { successBy, completeTip, failureTip }: WriteOptions = {},
): Promise<Outcome> {
  const answer = await api.post(query)
  if (!answer?.state && !answer?.resultCode) {
    api.presentToast(failureTip ?? noAnswerToWrite)
    return { isStored: false }
  }
  const isStored = successBy
    ? answer[successBy] === 'SUCCESS'
    : says(answer, 'SUCCESS') && !says(answer, 'FAILURE')
  if (!isStored) api.presentToast(failureTip ?? (answer.resultMessage || '操作失败'))
  else if (completeTip) api.presentToast(answer.resultMessage || completeTip)
  return { isStored, answer }
}

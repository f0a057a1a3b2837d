import { onTestFinished, vi } from 'vitest'
import type { Query, Row } from '../backend/records'
import { settled } from './settled'

/** Given in place of an answer: the request waits in `held` until the test releases it. */
export const hold = Symbol('hold')

/** The JSON that the server sends, or a whole `Response`. `undefined` fails the request, like an unreachable server. */
export type Answer = Row | undefined | typeof hold
type Responder = (query: Query & Row, address: string) => Answer | Promise<Answer>

/**
 * Answers by `serviceName`; for a request without one, by the last segment of its path, such as "upload". A request
 * that is not in the table fails.
 */
export type AnswerTable = Record<string, Answer | Responder>
export type Answers = Responder | AnswerTable

export interface HeldRequest {
  query: Query & Row
  /** Answers now, or fails the request when given nothing. Resolves once the app has reacted. */
  release(answer?: Row): Promise<void>
}

/** Returns a successful answer with these rows. */
export const rows = (...data: Row[]) => ({ state: 'SUCCESS' as const, data })

export const refusal = (resultMessage?: string) => ({ state: 'FAILURE' as const, resultMessage })

/** Replaces `fetch` until the test ends. A second call replaces the first. */
export function fakeNetwork(answers: Answers = () => rows()) {
  /** The request bodies as the server gets them, after JSON. */
  const asked: (Query & Row)[] = []
  /** The same requests with their addresses. */
  const sent: { address: string; body: Query & Row }[] = []
  const held: HeldRequest[] = []
  const mistakes: unknown[] = []

  async function answerTo(query: Query & Row, address: string): Promise<Row | undefined> {
    const name = query.serviceName ?? new URL(address).pathname.split('/').at(-1)!
    const entry = typeof answers === 'function' ? answers : answers[name]
    const answer: Answer = typeof entry === 'function' ? await entry(query, address) : entry
    if (answer !== hold) return answer
    return new Promise((resolve) => held.push({ query, release: (late) => (resolve(late), settled()) }))
  }

  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    const query = body instanceof FormData ? Object.fromEntries(body) : JSON.parse(String(body || '{}'))
    asked.push(query)
    sent.push({ address, body: query })
    const answer = await answerTo(query, address).catch((error) => void mistakes.push(error))
    if (!answer) throw new TypeError('Failed to fetch')
    return answer instanceof Response ? answer.clone() : Response.json(answer)
  })

  onTestFinished(() => {
    vi.unstubAllGlobals()
    // The app treats an error in a test's responder like an unreachable server, which would hide the error.
    if (mistakes.length) throw mistakes[0]
  })

  /** Returns the rows that were written with a service. */
  const written = (service: string): Row[] =>
    asked.filter(({ serviceName }) => serviceName === service).flatMap(({ data }) => data ?? [])

  return { asked, sent, held, written }
}

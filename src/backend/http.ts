/** The timeout of reads, in milliseconds. */
export const patience = 7000

/**
 * The timeout of changes. After seven seconds a slow school would still store them, even after their own correction;
 * but the user can't do much until the answer, or this, has come. A payment server takes as long to read.
 */
export const morePatience = 20 * 1000

/** The timeout of other writes. Many count twice when they are sent twice, so a slow school's must not look lost. */
export const longPatience = 60 * 1000

/**
 * When a request without a timeout of its own counts as lost, much as in a browser. Android's native HTTP never
 * gives up by itself, and the button that waits for the answer would stay dead.
 */
const lostAfter = 5 * 60 * 1000

export const noAnswerToRead = '没有收到答复，请稍候再试'

/**
 * POSTs JSON and parses the answer. Rejects without a connection, on an HTTP error status but 401, on a body that is
 * not JSON, and after the timeout `limit` (milliseconds); a later answer is ignored.
 */
export async function postJson<Answer>(
  url: string,
  body?: unknown,
  limit = lostAfter,
  parse: (answer: Response) => Promise<Answer> = readRows,
): Promise<Answer> {
  const stop = new AbortController()
  const answer = fetch(url, {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json' },
    body: body === undefined ? '' : JSON.stringify(body),
    signal: stop.signal,
  }).then((answer) => parse(answered(answer)))
  // Native HTTP ignores the abort signal, so the time-out also rejects by itself.
  return inTime(answer, limit).finally(() => stop.abort())
}

/** Rejects after `limit` milliseconds. */
export function inTime<Result>(work: Promise<Result>, limit: number): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Error('no answer in time')), limit)
  })
  return Promise.race([work, timeout]).finally(() => clearTimeout(timer))
}

/** A server may send null in place of its rows, and of any of them. Whoever reads the answer gets rows or none. */
async function readRows<Answer>(answer: Response): Promise<Answer> {
  const found = await answer.json()
  // Of what is no JSON though the server calls it so, a phone's bridge makes a text.
  if (typeof found === 'string') throw new Error('no JSON')
  if (found?.data === null) {
    delete found.data // whoever asks for one record takes only {} for none
    if (found.state === 'SUCCESS') found.data = []
  } else if (Array.isArray(found?.data)) found.data = found.data.filter((row: unknown) => row !== null)
  return found
}

export async function postForm<Answer>(url: string, form: FormData, headers?: HeadersInit): Promise<Answer> {
  const answer = fetch(url, { method: 'POST', credentials: 'include', headers, body: form })
  return inTime(
    answer.then((whole) => answered(whole).json()),
    lostAfter,
  )
}

/** Fetches a picture with the session cookie and returns an object URL for an <img>. */
export async function readPicture(url: string): Promise<string> {
  const answer = succeeded(await fetch(url, { credentials: 'include' }))
  return URL.createObjectURL(await answer.blob())
}

const refusal = JSON.stringify({ state: 'FAILURE', resultMessage: '登录已失效或没有权限' })

/** With a 401 some servers refuse whom they don't know. */
const answered = (answer: Response) => (answer.status === 401 ? new Response(refusal) : succeeded(answer))

/** Throws on an HTTP error status. */
function succeeded(answer: Response): Response {
  if (answer.ok) return answer
  throw new Error(`${answer.status} ${answer.statusText}`)
}

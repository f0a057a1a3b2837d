/** The timeout of reads, in milliseconds. */
export const patience = 7000

/**
 * The timeout of changes. With the shorter timeout of reads, a slow server could store a change after the user has
 * already corrected it. A longer one would keep the screen locked too long. Slow reads use it too, such as a search.
 */
export const morePatience = 20 * 1000

/** The timeout of other writes. Many must not be stored twice, so a slow response must not be taken for a lost one. */
export const longPatience = 60 * 1000

/**
 * The default timeout, about the same as in a browser. Android's native HTTP has none, and the button that waits for
 * the response would stay disabled for ever.
 */
const lostAfter = 5 * 60 * 1000

const lastWait = 2000

export const noAnswerToRead = '没有收到答复，请稍候再试'

/**
 * POSTs JSON and parses the answer. Rejects without a connection, on an HTTP error status other than 401, on a body
 * that is not JSON, and after the timeout `limit` (milliseconds); a later response is ignored.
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
  // Native HTTP ignores the abort signal, so the timeout also rejects by itself.
  return inTime(answer, limit).finally(() => stop.abort())
}

/**
 * Rejects after `limit` milliseconds, in two steps. A phone stops the app while it is locked or shows another app. When the
 * app goes on, a timer that has expired runs before a response that has arrived meanwhile is read.
 */
export function inTime<Result>(work: Promise<Result>, limit: number): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_, fail) => {
    const giveUp = () => fail(new Error('no answer in time'))
    timer = setTimeout(() => (timer = setTimeout(giveUp, lastWait)), limit - lastWait)
  })
  return Promise.race([work, timeout]).finally(() => clearTimeout(timer))
}

/** Parses an answer and removes null from it: a server may send null instead of the rows, or instead of one row. */
async function readRows<Answer>(answer: Response): Promise<Answer> {
  const found = await answer.json()
  // On a phone, native HTTP returns a body as a string if its Content-Type is JSON but it can't be parsed.
  if (typeof found === 'string') throw new Error('no JSON')
  // From a gateway or a firewall in the school's place. As a row, it would be an account without a password.
  if (found?.code !== undefined && found.msg !== undefined && !isOfSchool(found))
    throw new Error('not from the school')
  if (found?.data === null) {
    delete found.data // a read of one record expects {} if there is none
    if (found.state === 'SUCCESS') found.data = []
  } else if (Array.isArray(found?.data)) found.data = found.data.filter((row: unknown) => row !== null)
  return found
}

/**
 * Parses the answer to a read of several rows. Unlike a row, it has only keys that are known here, so this also rejects
 * other answers of a gateway, such as {"success":false,"data":[]}. As "no rows" they would mean that a lost write has not
 * arrived, and the user would send it again.
 */
export async function readList<Answer extends { data?: unknown }>(answer: Response): Promise<Answer> {
  const found = await readRows<Answer>(answer)
  const isForeign = Object.keys(found ?? {}).some((name) => !['data', 'page', 'condition'].includes(name))
  if (isForeign && !isOfSchool(found)) throw new Error('not from the school')
  return found
}

/** Returns whether an answer has an outcome or rows. */
const isOfSchool = (answer: { data?: unknown }) =>
  ['state', 'resultCode', 'resultMessage'].some((name) => name in answer) ||
  (Array.isArray(answer.data) && answer.data.length > 0)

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

/** Turns a 401 into a refusal: some servers send it if they don't know the user. */
const answered = (answer: Response) => (answer.status === 401 ? new Response(refusal) : succeeded(answer))

/** Throws on an HTTP error status. */
function succeeded(answer: Response): Response {
  if (answer.ok) return answer
  throw new Error(`${answer.status} ${answer.statusText}`)
}

/** How long the user waits for an answer to a read or a change. */
export const patience = 7000

/**
 * Asks a server and reads its JSON answer. Fails without a connection, on an error status, on an answer that
 * is no JSON, and when `limit` (milliseconds) is over; a later answer is then ignored.
 */
export async function postJson<Answer>(url: string, body?: unknown, limit?: number): Promise<Answer> {
  const stop = new AbortController()
  const request = fetch(url, {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json' },
    body: body === undefined ? '' : JSON.stringify(body),
    signal: stop.signal,
  }).then((answer) => whole(answer).json())
  if (!limit) return request

  // The phone's native requests don't listen to the signal, so the clock has a word of its own.
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_, fail) => {
    timer = setTimeout(() => {
      fail(new Error('no answer in time'))
      stop.abort()
    }, limit)
  })
  return Promise.race([request, timeout]).finally(() => clearTimeout(timer))
}

export async function postForm<Answer>(url: string, form: FormData): Promise<Answer> {
  return whole(await fetch(url, { method: 'POST', credentials: 'include', body: form })).json()
}

/** The picture at an address that asks for cookies, as one that an <img> can show. */
export async function readPicture(url: string): Promise<string> {
  const answer = whole(await fetch(url, { credentials: 'include' }))
  return URL.createObjectURL(await answer.blob())
}

/** What a server says with an error status is no answer. */
function whole(answer: Response): Response {
  if (answer.ok) return answer
  throw new Error(`${answer.status} ${answer.statusText}`)
}

// The control API under "/school" on the business server. End-to-end tests control the demo school with it, and so does
// the page "/school/badDays".
import badDays from './badDays.html?raw'
import type { Row } from './query'
import type { Visit } from './visit'

/** A planned failure or delay for the next request to a service. It applies once. */
export interface Plan {
  /** A service, or the last part of an address, with or without its server: "qvsyslogin", "pay/setssldomiancookie". */
  service: string
  /** The answer in place of the school's own; the request has no effect. */
  refusal?: Row
  /** The app gets no response. With "answer", the request still takes effect. */
  lost?: 'request' | 'answer'
  /** The answer comes after this many ms. */
  delay?: number
}

export function control({ school, url, query }: Visit, method = 'GET'): object | string {
  const { info, manner, messages, pictureCodes, plans, requests, store } = school
  switch (`${method} ${url.pathname}`) {
    case 'GET /school':
      return { ...info, folder: process.cwd() }
    case 'GET /school/badDays':
      return badDays
    case 'GET /school/requests':
      return requests
    case 'POST /school/reset':
      school.reset()
      return {}
    case 'GET /school/next':
      return plans
    case 'POST /school/next':
      plans.push(query as unknown as Plan)
      return {}
    case 'GET /school/manner':
      return manner
    // `delay` in ms, `closed` (no answer at all), `garbled` (an answer that is no JSON), until changed back.
    case 'POST /school/manner':
      return Object.assign(manner, query)
    case 'POST /school/goodDay':
      school.haveGoodDay()
      return {}
    case 'POST /school/endSessions':
      school.sessions.clear()
      return {}
    // A table's rows, or how many rows each one has.
    case 'GET /school/stored': {
      const table = url.searchParams.get('table')
      return table ? store.rows(table) : store.counts
    }
    // One row with every column of every table, each with a value that the school really has.
    case 'GET /school/columns': {
      const cells = school.store.allRows.flatMap((row) => Object.entries(row))
      return Object.fromEntries(cells.filter(([, value]) => value !== null && value !== '').reverse())
    }
    case 'GET /school/sms':
      return messages.at(-1) ?? {}
    case 'GET /school/code':
      return { text: [...pictureCodes.values()].at(-1) }
    default:
      return { error: `${method} ${url.pathname}?` }
  }
}

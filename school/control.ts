// The control API under "/school" on the business server, with which journeys inspect and steer the school.
import type { Row } from './query'
import type { Visit } from './visit'

export function control({ school, url, query }: Visit, method = 'GET'): Row | Row[] {
  const { info, manner, messages, pictureCodes, requests, refusals } = school
  switch (`${method} ${url.pathname}`) {
    case 'GET /school':
      return { ...info }
    case 'GET /school/requests':
      return requests
    case 'POST /school/reset':
      school.reset()
      return {}
    // The next request to `service` (or to the last part of an address, such as "qvsyslogin") is refused.
    // Further keys join the answer: { "resultCode": "FORCED_UPGRADE" }.
    case 'POST /school/refuse': {
      const { service, message, ...more } = query
      const answer = { state: 'FAILURE', resultMessage: message, ...more }
      refusals.push({ service: String(service), answer })
      return {}
    }
    // The next request to `service` gets no answer. With `isServed` it takes effect all the same.
    case 'POST /school/silence':
      school.silences.push({ service: String(query.service), isServed: !!query.isServed })
      return {}
    // One row with every column of every table, each with a value that the school really has.
    case 'GET /school/columns': {
      const cells = school.store.allRows.flatMap((row) => Object.entries(row))
      return Object.fromEntries(cells.filter(([, value]) => value !== null && value !== '').reverse())
    }
    // `delay` in ms, `closed` (no answer at all), `garbled` (an answer that is no JSON), until changed back.
    case 'POST /school/manner':
      return Object.assign(manner, query)
    case 'GET /school/sms':
      return messages.at(-1) ?? {}
    case 'GET /school/code':
      return { text: [...pictureCodes.values()].at(-1) }
    default:
      return { error: `${method} ${url.pathname}?` }
  }
}

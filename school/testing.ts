// For tests: sends requests like those of the app to the school, without a server in between.
import type { Condition, Query, Row } from './query'
import type { School } from './school'
import { serve } from './services'

/** Returns a function that sends requests as a user: `ask('T1001', 'commonAdd', { serviceName, data })`. */
export const askerAt =
  (school: School) =>
  (who: string, queryMethod: string, query: Query, path = '/qvsys/'): Row =>
    serve(queryMethod, {
      query: { ...query, queryMethod },
      data: [query.data ?? {}].flat()[0]!,
      user: school.account(who) ?? {},
      url: new URL(path + queryMethod, 'http://school'),
      school,
    })

/** Returns one condition for each of these columns: the column has the given value. */
export const where = (columns: Row): Condition[] =>
  Object.entries(columns).map(([colName, value]) => ({ colName, ruleType: 'eq', value }))

// For tests: requests as the app sends them, without a server between it and the school.
import type { Condition, Query, Row } from './query'
import type { School } from './school'
import { serve } from './services'

/** Makes a function that asks as a user: `ask('T1001', 'commonAdd', { serviceName, data })`. */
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

/** The condition that these columns have these values. */
export const where = (columns: Row): Condition[] =>
  Object.entries(columns).map(([colName, value]) => ({ colName, ruleType: 'eq', value }))

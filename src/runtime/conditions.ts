import { needsValue, textOf, type Condition, type Row } from '../backend/records'
import type { ConditionInfo, DeclaredScreen } from './metadata'

/** Returns undefined if a mandatory condition has no value: the request would match other rows. */
export function buildConditions(
  ctrl: DeclaredScreen,
  infos: ConditionInfo[] = [],
  item?: Row,
): Condition[] | undefined {
  const conditions: Condition[] = []
  for (const info of infos) {
    const { condition, isMandatory } = read(ctrl, info, item)
    if (condition && !needsValue(condition)) conditions.push(condition)
    else if (!condition?.value) {
      if (isMandatory) return undefined
    }
    // The first condition on a column wins, so a filter can't replace a condition of the screen itself.
    else if (!conditions.some(({ colName, value }) => value && colName === condition.colName))
      conditions.push(condition)
  }
  return conditions
}

function read(
  ctrl: DeclaredScreen,
  info: ConditionInfo,
  item?: Row,
): { condition?: Condition; isMandatory?: true } {
  if (typeof info === 'function') return { condition: ctrl.evaluate(info, { item }), isMandatory: true }
  if ('optional' in info) return { condition: ctrl.evaluate(info.optional, { item }) }
  if ('is4FinderFilter' in info) return {}
  if (!('field' in info)) return { condition: info, isMandatory: true }

  const { colName, ruleType, periodWith } = info
  const given = ctrl.field(info.field).serviceValue
  // A typed or pasted word often ends in a blank, and no row would contain it.
  const value = typeof given === 'string' && ruleType.includes('like') ? given.trim() : given
  const isDay = ruleType === 'between' && typeof value === 'string' && value
  const otherEnd = periodWith && ctrl.field(periodWith).serviceValue
  return {
    condition: { colName, ruleType, value: isDay ? wholeDays(value, textOf(otherEnd) || value) : value },
  }
}

function wholeDays(...times: string[]): [first: string, last: string] {
  const days = times.map((time) => time.slice(0, 10)).sort()
  return [`${days[0]} 00:00:00`, `${days.at(-1)} 23:59:59`]
}

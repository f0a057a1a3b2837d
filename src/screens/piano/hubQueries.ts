// The queries of the hub's three lists, with and without a search.
import {
  asc,
  contains,
  desc,
  eq,
  reading,
  textOf,
  type Condition,
  type Query,
  type RelationCondition,
} from '../../backend/records'
import { schoolTime } from '../../backend/times'
import { windowOf } from './clock'
import { applications, halvesOf, isStudent, unitDetails, waiting, within, type UserInfoObj } from './piano'

export type ListName = 'all' | 'waiting' | 'bookings'

export type Search = ReturnType<typeof newSearch>
export const newSearch = () => ({
  pianoNo: '',
  personNo: '',
  schNum: '',
  perClaName: '',
  applyTime: schoolTime(),
  timeUnit: '',
})

const isWaiting = eq('proc_state', waiting)
const byDayAndRoom = [asc('use_date'), asc('piano_name'), asc('time_unit')]
const ownIfStudent = <const Name extends string>(user: UserInfoObj, column: Name) =>
  isStudent(user) ? [eq(column, user.userNumber)] : []

export function usualQuery(list: ListName, user: UserInfoObj, now: Date): Query {
  const own = ownIfStudent(user, 'person_no')
  const days = windowOf(now)
  switch (list) {
    case 'all':
      return reading(applications, own, { order: [desc('today'), asc('create_time')] })
    case 'waiting':
      return reading(applications, [...own, isWaiting, within('today', days)], {
        order: [asc('today'), asc('create_time')],
      })
    case 'bookings':
      return reading(unitDetails, [eq('apply_person', user.userNumber), within('use_date', days)], {
        order: byDayAndRoom,
      })
  }
}

export function searchQuery(list: ListName, user: UserInfoObj, search: Search): Query {
  const day = textOf(search.applyTime).slice(0, 10)
  const person = <const Name extends string>(column: Name) =>
    isStudent(user)
      ? []
      : [
          contains(column, search.personNo),
          eq('user_code', search.schNum),
          contains('class_name', search.perClaName),
        ]

  if (list === 'bookings') {
    const wanted = [
      eq('use_date', day),
      contains('piano_name', search.pianoNo),
      ...person('apply_person'),
      eq('time_unit', search.timeUnit),
    ]
    // Staff find everybody's bookings. Without a condition, they would also find the hours that nobody has booked.
    const booked: Condition<'apply_person'>[] = isStudent(user)
      ? [eq('apply_person', user.userNumber)]
      : [{ colName: 'apply_person', ruleType: 'notnull' }]
    return reading(unitDetails, booked, { order: byDayAndRoom, ...allGiven(wanted) })
  }
  const [begin, end] = halvesOf(search.timeUnit)
  const wanted = [
    eq('today', day),
    contains('pianoroom_no', search.pianoNo),
    ...person('person_no'),
    eq('use_begin', begin),
    eq('use_end', end),
  ]
  const plain = [...ownIfStudent(user, 'person_no'), ...(list === 'waiting' ? [isWaiting] : [])]
  return reading(applications, plain, { order: [asc('create_time')], ...allGiven(wanted) })
}

/** Returns the user's search terms as one text. */
export function textOfSearch({ applyTime, timeUnit, ...typed }: Search): string {
  return [textOf(applyTime).slice(0, 10), timeUnit, ...Object.values(typed)].filter(Boolean).join(' ')
}

function allGiven<Name extends string>(
  conditions: Condition<Name>[],
): { relation_condition: RelationCondition<Name> } {
  return {
    relation_condition: {
      data: [{ relation: 'AND', data: conditions.filter(({ value }) => value) }],
    },
  }
}

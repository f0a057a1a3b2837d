// The home menu: what an area adds to it, and who sees an entry.
import { badge, type Icon } from './pictures'
import type { Row } from './query'
import type { School } from './school'
import type { Edition } from './schools'

/** Every condition that is given must hold; an entry without any is for everybody at every school. */
interface Audience {
  /** Members are staff and students, but not merchants. A list names single accounts; a function checks each user. */
  for?: keyof typeof numbers | string[] | ((user: Row, school: School) => boolean)
  at?: Edition[]
  /** A service named in some area's `rights`. */
  right?: string
}

interface Place {
  /** The groups that the app has a heading for. */
  sys_name?: 'OA' | 'STUDENT' | 'TEACHING' | 'FIN' | 'HR' | 'REAR' | 'SETTING'
  /**
   * The order. A user's first nine entries stand on the home tab, so numbers below 100 are for what people
   * open daily. The other entries of an area stay together in its range:
   *
   * | group    | ranges                                                                                |
   * | OA       | 100 meetings and advice, 110 office, 130 documents, 140 requests, 150 visits and news |
   * | HR       | 200 staff                                                                             |
   * | STUDENT  | 300 students, 320 welcome                                                             |
   * | TEACHING | 400 teaching, 420 piano                                                               |
   * | FIN      | 500 fees, 520 finance, 540 salary                                                     |
   * | REAR     | 600 canteen and meals, 640 shop, 660 orders, 680 delivery, 700 meters, 720 fleet      |
   * | SETTING  | 900 test screens, 920 samples                                                         |
   */
  app_seq?: number
}

/**
 * Returns an entry for the table `userMenuService`, with any ionicon:
 * `menu('我的成绩', 'gradeList', 'ribbon', { sys_name: 'TEACHING', app_seq: 404, for: 'students' })`.
 */
export function menu(app_name: string, app_url: string, icon: Icon, more: Place & Audience = {}): Row {
  const { sys_name = 'OA', app_seq = 100, ...audience } = more
  return { app_name, app_url, app_icon: badge(icon), if_app: '是', sys_name, app_seq, audience }
}

/** Returns the place of a test or sample screen, which only T1008 has in the menu. */
export const sample = (app_seq: number): Place & Audience => ({
  sys_name: 'SETTING',
  app_seq,
  for: ['T1008'],
})

const numbers = { staff: /^T/, students: /^S/, members: /^[TS]/, merchants: /^M/ }

export function isInMenuOf(entry: Row, user: Row, school: School): boolean {
  const { for: people, at, right } = (entry.audience ?? {}) as Audience
  const number = String(user.user_number)
  if (at && !at.includes(school.info.edition)) return false
  if (typeof people === 'string' && !numbers[people].test(number)) return false
  if (Array.isArray(people) && !people.includes(number)) return false
  if (typeof people === 'function' && !people(user, school)) return false
  if (!right) return true
  const hasRight = school.rights.get(right)
  if (!hasRight)
    throw new Error(`The menu entry ${entry.app_name} needs the right ${right}, which no area defines`)
  return hasRight(user)
}

import { markOf } from '../../backend/attempts'
import { lostRow, type Finding, type Lost } from '../../backend/finding'
import { desc, eq, isAnswered, isSameText, reading, type Row } from '../../backend/records'
import type { Services } from '../../backend/services'
import { anyTable } from '../../backend/tables'
import type { Once } from '../../backend/writes'

/**
 * Prevents duplicate lines in the cart, which shows every line, even that of an immediate purchase. After a lost
 * response, a retry first looks for the line of the first try. `article` is the column with the code of the goods or
 * dish.
 */
export function onceInCart({ api, users }: Services, cart: string, article: string, line: Row): Once {
  const isEqual = (row: Row) => Object.keys(line).every((column) => isSameText(row[column], line[column]))

  async function find(attempt: Lost): Promise<Finding> {
    const user = await users.ownNumber()
    if (!user) return undefined
    const same = [article, 'type'].map((column) => eq(column, line[column]))
    const own = [eq('create_user', user), ...same]
    const answer = await api.select(reading(anyTable(cart), own, { order: [desc('create_time')] }))
    if (!isAnswered(answer)) return answer && 'unclear'
    // Skips lines that another write is known to have made: the user may have added the same thing twice.
    const newest = answer.data?.find((row) => isEqual(row) && !attempt.isOfAnother(row))
    if (!newest) return 'absent'
    const lost = lostRow([newest], line, attempt)
    return typeof lost === 'object' ? { answer: { state: 'SUCCESS', resultCode: lost.answer.id } } : lost
  }
  return { kind: `cart line ${markOf(line)}`, find }
}

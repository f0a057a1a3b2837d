// The three kinds of meter, and what is left on a meter: in yuan, and in its own unit.
import { twoDecimals, yuanOf } from '../../backend/money'
import { eq, isEmpty, reading, textOf, type MoreOfRead, type Query } from '../../backend/records'
import { isStudent, type SysUser } from '../../backend/users'
import type { Balance } from './tables'

declare module '../../backend/events' {
  interface Events {
    /** A control panel was closed. The valve or the bound card may have changed there. */
    hotwater_reload: void
    /** A top-up has ended, paid or not. */
    paymoney_back: void
  }
}

export const kinds = {
  冷水表: { nameall: '冷水', card: '冷水卡', app_id: 'cold_meter', picture: 'water', colour: '#1a6bd6' },
  热水表: { nameall: '热水', card: '热水卡', app_id: 'hot_meter', picture: 'hotwater', colour: '#cc371b' },
  电表: { nameall: '电', card: '电卡', app_id: 'ele_meter', picture: 'elec', colour: '#087f8b' },
} as const

export type Kind = keyof typeof kinds

export const isKind = (name: unknown): name is Kind => Object.keys(kinds).includes(name as string)

export const withoutMeter = (kind: Kind) => `暂无${kind}信息，详情请联系管理员`

/** Cold water is prepaid in tons, the others in yuan. */
export const moneyLeft = (kind: Kind, { amount, price, balance }: Balance) =>
  floathand(kind === '冷水表' ? numberOf(amount) * numberOf(price) : balance)

export const quantityLeft = (kind: Kind, { amount, price, balance }: Balance) =>
  floathand(kind === '冷水表' ? amount : numberOf(balance) / numberOf(price))

/** Empty for a missing figure, so that no unit stands alone. */
export const withUnit = (figure: unknown, unit: string) => (isEmpty(figure) ? '' : `${textOf(figure)}${unit}`)

const numberOf = (value: unknown) => yuanOf(value) ?? NaN

/** Returns a number with two decimals, also for a text that only begins with a number. "0.00" if there is none. */
const floathand = (value: unknown) => twoDecimals(yuanOf(value) ?? parseFloat(String(value)))

/** Returns the query for the user's meter. The hardware server finds the room by the user number. */
export function balanceRead(
  kind: Kind,
  user: SysUser,
  more?: MoreOfRead<'srv_rear_hep_electricmeter_balance_app'>,
): Query<Balance> {
  const service = (
    {
      冷水表: 'srv_rear_hep_coldmeter_balance',
      热水表: 'srv_rear_hep_hotmeter_balance_app',
      电表: `srv_rear_hep_electricmeter_balance_app${isStudent(user) ? '' : '_staff'}`,
    } as const
  )[kind]
  return reading(service, [eq('user_number', user.user_number)], { modle: 'third', ...more })
}

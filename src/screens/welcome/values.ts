import { isEmpty, textOf, type Row } from '../../backend/records'

/** Compares codes, years or serial numbers, which can be numbers or texts. Two missing values are equal. */
export const isSame = (one: unknown, other: unknown) => textOf(one) === textOf(other)

export const pick = <Found extends Row, Name extends keyof Found>(row: Found, ...columns: Name[]) =>
  Object.fromEntries(columns.map((column) => [column, row[column]])) as Pick<Found, Name>

/** Returns the message of the first column that is empty. */
export const firstMissing = (row: Row, messages: Record<string, string>) =>
  Object.entries(messages).find(([column]) => isEmpty(row[column]))?.[1]

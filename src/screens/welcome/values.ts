import { isEmpty, textOf, type Row } from '../../backend/records'

/** Codes, years and serial numbers come as numbers or as texts. Two missing ones are the same. */
export const isSame = (one: unknown, other: unknown) => textOf(one) === textOf(other)

export const pick = <Found extends Row, Name extends keyof Found>(row: Found, ...columns: Name[]) =>
  Object.fromEntries(columns.map((column) => [column, row[column]])) as Pick<Found, Name>

/** The message of the first column that is empty. */
export const firstMissing = (row: Row, messages: Record<string, string>) =>
  Object.entries(messages).find(([column]) => isEmpty(row[column]))?.[1]

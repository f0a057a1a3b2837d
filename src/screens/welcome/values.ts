import { isEmpty, type Row } from '../../backend/records'

export const pick = <Found extends Row, Name extends keyof Found>(row: Found, ...columns: Name[]) =>
  Object.fromEntries(columns.map((column) => [column, row[column]])) as Pick<Found, Name>

/** Returns the message of the first column that is empty. */
export const firstMissing = (row: Row, messages: Record<string, string>) =>
  Object.entries(messages).find(([column]) => isEmpty(row[column]))?.[1]

import type { Row } from './records'
import type { Stage } from './stage'

// A column that holds several users, as JSON: {"data":[{"keyvalue":…,"query_str":…,"text":…,"type":"user"}]}.

/** One chosen user, as pickers return it. */
export interface SelectedItem extends Row {
  user_number: string
  user_disp: string
  query_str?: string
}

/** Parses such a column; empty when it is malformed. */
export function usersOf(userListJson: unknown): SelectedItem[] {
  try {
    const { data } = JSON.parse(String(userListJson)) as { data: Row[] }
    return data.map(({ keyvalue, text, query_str }) => ({
      user_number: keyvalue,
      user_disp: text,
      query_str,
    }))
  } catch {
    return []
  }
}

/** Makes the value of such a column; empty if nobody is chosen. */
export function userListJson(users: SelectedItem[]): string {
  if (!users.length) return ''
  const data = users.map(({ user_number, user_disp, query_str }) => {
    return { keyvalue: user_number, query_str, text: user_disp, type: 'user' }
  })
  return JSON.stringify({ data })
}

/** Opens the user picker with the current list. Resolves to the new list; undefined if the user left without "确定". */
export async function pickUserList(stage: Stage, listed: unknown): Promise<string | undefined> {
  const chosen: SelectedItem[] | undefined = await stage.modal('FinderListPage', {
    selectedItems: usersOf(listed),
  })
  return chosen && userListJson(chosen)
}

import type { Known } from '../backend/tables'
import type { Column, Mark } from './metadata'

// Marks change a column on one screen: ['uid', hidden, unsent], ['file_no', { label: '附件' }].
// Whether a field is shown, checked and sent are three separate things.

type Fixed = Partial<Column<never>> & { hidden?: boolean }

/** Not visible and not checked, but keeps its value and is sent. */
export const hidden: Fixed = { hidden: true }
/** Can be read but not changed. An add form sends it, an edit form only with `sent`. */
export const readonly: Fixed = { isReadonly: true }
/** Must pass its rules even while it is hidden. */
export const checked: Fixed = { isChecked: true }

/**
 * For a picker on an edit form whose record also stores the name of the picked row, in the column `name`: the field
 * shows that name. If the form has a hidden field for `name`, a new choice fills it from the picked row's `shown`.
 */
export const named = <const Name extends string>(name: Name, shown: string = name): Mark<Name> => ({
  display: ({ record, value }) => record[name as Known<Name>] || value,
  fieldsMap4Finder: { [shown]: name },
})

/** Two filters for the first and the last day of a period. If both are set, they match everything in between. */
export const fromTo = <const Name extends string>(begin: Name, end: Name) =>
  [
    [begin, { filter: { periodWith: end } }],
    [end, { filter: { periodWith: begin } }],
  ] as const

export const sent: Fixed = { sends: 'always' }
export const unsent: Fixed = { sends: 'never' }

import type { Known } from '../backend/tables'
import type { Column, Mark } from './metadata'

// What a screen says about one of its fields: ['uid', hidden, unsent], ['file_no', { label: '附件' }].
// Whether a field is shown, checked and sent are three separate things.

type Fixed = Partial<Column<never>> & { hidden?: boolean }

/** Takes no room and is not checked, but keeps its value and is sent. */
export const hidden: Fixed = { hidden: true }
/** Can be read but not changed. An add form sends it, an edit form only with `sent`. */
export const readonly: Fixed = { isReadonly: true }
/** Must pass its rules even while it is hidden. */
export const checked: Fixed = { isChecked: true }
/** Where it is only read, an empty value says "无". */
export const noneIfEmpty: Mark<never> = { display: ({ value }) => value || '无' }

/**
 * For a picker on an edit form, whose record keeps the name of what was picked in another column. With that one beside
 * it as a hidden field, a choice writes both. `shown` is the column of the picked row.
 */
export const named = <const Name extends string>(name: Name, shown: string = name): Mark<Name> => ({
  display: ({ record, value }) => record[name as Known<Name>] || value,
  fieldsMap4Finder: { [shown]: name },
})

/** Two filters for the ends of a period. With both filled in, all that lies between them is found. */
export const fromTo = <const Name extends string>(begin: Name, end: Name) =>
  [
    [begin, { filter: { periodWith: end } }],
    [end, { filter: { periodWith: begin } }],
  ] as const

export const sent: Fixed = { sends: 'always' }
export const unsent: Fixed = { sends: 'never' }

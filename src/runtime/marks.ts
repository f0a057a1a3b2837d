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

export const sent: Fixed = { sends: 'always' }
export const unsent: Fixed = { sends: 'never' }
export const sentWhileShown: Fixed = { sends: 'whileShown' }

import type { DictionaryCache } from '../backend/dictionary'
import type { Column, Columns, FieldInfo, Group, LoaderInfo } from './metadata'

// Which of a family's columns a screen shows, and how.

/** `NoInfer`: a misspelt column is an error that names the right ones, not a new column. */
export type NameIn<Its extends Columns> = NoInfer<Extract<keyof Its, string>>
/** A column as the family has it, or with what is different on this screen. */
export type FieldOf<Its extends Columns> =
  NameIn<Its> | readonly [name: NameIn<Its>, different: Partial<Column>]

/** For fields that are sent without being shown. */
export const hidden: Partial<Column> = { hidden: () => true }
/** For fields that can be read but not changed here. */
export const shown: Partial<Column> = { editor: 'text' }

export function fieldsOf(
  columns: Columns,
  fields: FieldOf<Columns>[],
  namePrefix: Group,
  adapt = (column: Column) => column,
): FieldInfo[] {
  return fields.map((field) => {
    const [name, different] = typeof field === 'string' ? [field] : field
    return { ...adapt(columns[name]!), ...different, name, namePrefix }
  })
}

/** Rules and stars belong to the form that files a record. */
export function withoutRules({ rules: _rules, star: _star, ...column }: Column): Column {
  return column
}

export function readOnly(column: Column): Column {
  const { editor } = column
  const staysAsItIs = ['user_list', 'finderimg', 'filelist', 'note'].includes(editor)
  const reader = editor === 'textarea' ? 'note' : 'text'
  return { ...withoutRules(column), editor: staysAsItIs ? editor : reader, isReadonly: true }
}

export function writable(fields: FieldInfo[]): string[] {
  return fields.filter(({ editor }) => editor !== 'text' && editor !== 'note').map(({ name }) => name)
}

/** A picker stores the first column of its rows and shows the second. */
export function shownColumn({ valueList = [] }: LoaderInfo): string {
  return valueList[1] ?? valueList[0] ?? ''
}

/** What a value reads like: a code of the school's dictionary as its word, anything else as it stands. */
export function wordFor(value: unknown, column?: Column, dictionary?: DictionaryCache): unknown {
  const { options } = column ?? {}
  return typeof options === 'string' ? dictionary?.getDictDisp(options, value) : value
}

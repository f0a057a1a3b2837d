import type { Option } from '../backend/dictionary'
import { eq } from '../backend/records'
import type { Column, Editor, LoaderInfo, Rules } from './metadata'

// Functions that declare the columns of a family's records: repair_type: select('报修类型', ['物业报修', '其他']).

/** Returns the names of all columns, for a screen that shows them in the order of their declaration. */
export const allOf = <Name extends string>(columns: Record<Name, unknown>) => Object.keys(columns) as Name[]

/** A column that doesn't refer to other columns. */
type Simple = Column<never>
type More<Name extends string = never> = Partial<Omit<Column<Name>, 'label' | 'editor'>>

const withRules =
  (editor: Editor) =>
  <const Name extends string = never>(
    label: string,
    rules?: Rules,
    more?: More<Name>,
  ): Column<NoInfer<Name>> => ({ label, editor, rules, ...more })

const withoutRules =
  (editor: Editor) =>
  (label = '', more?: More): Simple => ({ label, editor, ...more })

export const input = withRules('input')
/** Several lines. If read-only, it shows sanitised HTML, or the typed text with `isPlain`. */
export const textarea = withRules('textarea')
export const date = withRules('date')
export const datetime = withRules('datetime')
export const time = withRules('time')

/** `choices` are texts, or codes with their texts, or the type of a list in the school's dictionary. */
export function select(
  label: string,
  choices: readonly (string | Option)[] | string,
  rules?: Rules,
  more?: More,
): Simple {
  const options =
    typeof choices === 'string'
      ? choices
      : choices.map((choice) => (typeof choice === 'string' ? { value: choice, disp: choice } : choice))
  return { label, editor: 'select', options, rules, ...more }
}

export const yesOrNo = (label: string, rules?: Rules): Simple => select(label, ['是', '否'], rules)

/** A list of the school's dictionary that the form reads by itself, instead of using the cached dictionary. */
export function dictionarySelect(label: string, type: string, rules?: Rules): Simple {
  return select(label, type, rules, { optionLoader: dictionaryEntries(type) })
}

/** Returns the loader of a dictionary list. Some forms read the list in `lookups`, but show the cached one. */
export function dictionaryEntries(type: string): LoaderInfo {
  return {
    ...recordsOf('srv_sys_dictionary', 'value', 'dic_item_ch'),
    sourceType: 'dic',
    conditionList: [eq('type', type), eq('parent', 'root')],
  }
}

// The functions below have no parameter for rules. A required field passes `{ rules: { required: true } }`.

/** A record of another table, chosen from what `dispLoader` reads. */
export function finder<const Name extends string = never>(
  label: string,
  dispLoader: LoaderInfo,
  more?: More<Name>,
): Column<NoInfer<Name>> {
  return { label, editor: 'finder', dispLoader, ...more }
}

/** The records that a picker offers: the first column is stored, the second shown. */
export function recordsOf(service: string, ...valueList: [stored: string, shown?: string]): LoaderInfo {
  return { service, pageSize: 15, orders: [], valueList }
}

export const people: LoaderInfo = {
  ...recordsOf('srv_user_disp', 'user_number', 'user_disp'),
  conditionList: [{ is4FinderFilter: true, colName: 'query_str', ruleType: 'like' }],
}

/** A mark for a picker of people that reads them only once it opens. */
export const peopleOnDemand = { dispLoader: { ...people, defaultLoad: false } }

export const departments = recordsOf('deptService', 'dept_number', 'dept_name')

/** One person, stored by user number. */
export const user = <const Name extends string = never>(label: string, more?: More<Name>) =>
  finder<NoInfer<Name>>(label, people, more)
/** Several people. */
export const users = withoutRules('user_list')

/** Any number of pictures and files, stored as the number of their group. */
export const pictures = withoutRules('filelist')
/** One picture, stored as its path. */
export const picture = withoutRules('finderimg')

/** A read-only value that the server writes. Without a label it only declares a column that is read. */
export const text = withoutRules('text')
/** `paragraph` is the same for several lines of plain text, `note` for HTML. */
export const paragraph = withoutRules('paragraph')
export const note = withoutRules('note')

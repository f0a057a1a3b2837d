import type { Option } from '../backend/dictionary'
import { eq } from '../backend/records'
import type { Column, Editor, LoaderInfo, Rules } from './metadata'

// The columns of a family's records, each in a word: repair_type: select('报修类型', ['物业报修', '其他']).

/** The names of all columns, for a screen that has them in the order of their family. */
export const allOf = <Name extends string>(columns: Record<Name, unknown>) => Object.keys(columns) as Name[]

/** Only a picker's column names other columns. */
type Simple = Column<never>
type More<Name extends string = never> = Partial<Omit<Column<Name>, 'label' | 'editor'>>

const withRules =
  (editor: Editor) =>
  (label: string, rules?: Rules, more?: More): Simple => ({ label, editor, rules, ...more })

const withoutRules =
  (editor: Editor) =>
  (label = '', more?: More): Simple => ({ label, editor, ...more })

export const input = withRules('input')
/** Several lines. Where it is read-only it shows as cleaned markup, or with `isPlain` as it was typed. */
export const textarea = withRules('textarea')
export const date = withRules('date')
export const datetime = withRules('datetime')
export const time = withRules('time')

/** Fixed choices, each a word or a code with its word; or the type of a list in the school's dictionary. */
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

/** A list of the school's dictionary that the form reads by itself, rather than take it from the cache. */
export function dictionarySelect(label: string, type: string, rules?: Rules): Simple {
  return select(label, type, rules, { optionLoader: dictionaryEntries(type) })
}

/** The read of one list of the dictionary. Among `lookups` it is sent while the select keeps to the cache. */
export function dictionaryEntries(type: string): LoaderInfo {
  return {
    ...recordsOf('srv_sys_dictionary', 'value', 'dic_item_ch'),
    sourceType: 'dic',
    conditionList: [eq('type', type), eq('parent', 'root')],
  }
}

// What is picked elsewhere is required with `{ rules: { required: true } }`.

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

/** What the server writes and nobody types. Without a label it only declares a column that is read. */
export const text = withoutRules('text')
/** The same for several lines of plain text, and for markup. */
export const paragraph = withoutRules('paragraph')
export const note = withoutRules('note')

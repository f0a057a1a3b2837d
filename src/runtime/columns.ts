import type { Option } from '../backend/dictionary'
import type { Column, LoaderInfo, Rules } from './metadata'

// The columns of a family's records, each in a word: repair_type: select('报修类型', ['物业报修', '其他']).

type More = Partial<Omit<Column, 'label' | 'editor'>>

export const input = (label: string, rules?: Rules, more?: More): Column => ({
  label,
  editor: 'input',
  rules,
  ...more,
})

/** Several lines; shown as rich text where it can't be typed. */
export const textarea = (label: string, rules?: Rules, more?: More): Column => ({
  label,
  editor: 'textarea',
  rules,
  ...more,
})

/** One of fixed words, or of a list in the school's dictionary: select('付款方式', 'payway'). */
export const select = (label: string, choices: string[] | string, rules?: Rules, more?: More): Column => ({
  label,
  editor: 'select',
  options:
    typeof choices === 'string' ? choices : choices.map((word): Option => ({ value: word, disp: word })),
  rules,
  ...more,
})

export const yesOrNo = (label: string, rules?: Rules): Column => select(label, ['是', '否'], rules)

export const date = (label: string, more?: More): Column => ({ label, editor: 'date', ...more })
export const datetime = (label: string, more?: More): Column => ({ label, editor: 'datetime', ...more })

/** A record of another table, chosen from what `dispLoader` reads. */
export const finder = (label: string, dispLoader: LoaderInfo, more?: More): Column => ({
  label,
  editor: 'finder',
  dispLoader,
  ...more,
})

/** The records that a finder offers: the first column is stored, the second shown. */
export const recordsOf = (service: string, ...valueList: [stored: string, shown?: string]): LoaderInfo => ({
  service,
  queryMethod: 'select',
  semantics: 'fieldDisp',
  pageSize: 15,
  valueList: valueList as string[],
})

const people: LoaderInfo = {
  ...recordsOf('srv_user_disp', 'user_number', 'user_disp'),
  conditionList: [{ colName: 'query_str', ruleType: 'like', is4FinderFilter: true }],
}

/** One person, stored by user number. */
export const user = (label: string, more?: More): Column => finder(label, people, more)
/** Several people. */
export const users = (label: string, more?: More): Column => ({ label, editor: 'user_list', ...more })

/** Any number of pictures and files, stored as a group. */
export const pictures = (label: string, more?: More): Column => ({ label, editor: 'filelist', ...more })
export const picture = (label: string, more?: More): Column => ({ label, editor: 'finderimg', ...more })

/** What the server writes and nobody types; `note` may hold markup. */
export const text = (label = '', more?: More): Column => ({ label, editor: 'text', ...more })
export const note = (label = '', more?: More): Column => ({ label, editor: 'note', ...more })

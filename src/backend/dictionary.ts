import type { Api } from './api'
import { Fact, itself } from './Fact'
import { reading, textOf } from './records'
import type { Value } from './tables'

/** One choice of an option list. */
export interface Option {
  value: Value
  disp?: Value
}

type Lists = Record<string, Option[]>

/** Caches the school's option lists by type for the length of a session. */
export class DictionaryCache {
  readonly lists = Fact.of(() => this.load(), { as: itself })

  constructor(private api: Api) {}

  getDictOptions(type: string): Option[] | undefined {
    return this.lists.value?.[type]
  }

  /** Returns the text for a value; empty if the dictionary doesn't have it. */
  getDictDisp(type: string, value: unknown): string {
    if (value == null) return ''
    return textOf(this.getDictOptions(type)?.find((option) => String(option.value) === String(value))?.disp)
  }

  private async load(): Promise<Lists | undefined> {
    const answer = await this.api.select(
      reading('srv_sys_dictionary', [], {
        colNames: ['type', 'parent', 'value', 'dic_item_ch'],
        orders: [{ colName: 'type' }, { colName: 'value' }],
      }),
    )
    if (!answer?.data?.length) return undefined
    const lists: Lists = {}
    for (const { type, value, dic_item_ch } of answer.data) {
      const options = (lists[textOf(type)] ??= [])
      if (!options.some(({ disp }) => disp === dic_item_ch)) options.push({ value, disp: dic_item_ch })
    }
    return lists
  }
}

import { shallowReactive } from 'vue'
import type { Api } from './api'

/** One choice of an option list. */
export interface Option {
  value: string
  disp?: string
}

/** Caches the school's option lists by type for the length of a session. */
export class DictionaryCache {
  dictionariesByType: Record<string, Option[]> = {}

  constructor(private api: Api) {
    return shallowReactive(this)
  }

  async load(): Promise<void> {
    if (Object.keys(this.dictionariesByType).length) return
    const answer = await this.api.select({
      serviceName: 'srv_sys_dictionary_select',
      queryMethod: 'select',
      colNames: ['type', 'parent', 'value', 'dic_item_ch'],
      condition: [],
      orders: [{ colName: 'type' }, { colName: 'value' }],
    })
    if (!answer?.data) return // an earlier answer may have filled the lists meanwhile
    const lists: Record<string, Option[]> = {}
    for (const { type, value, dic_item_ch } of answer.data) {
      const options = (lists[type] ??= [])
      if (!options.some(({ disp }) => disp === dic_item_ch)) options.push({ value, disp: dic_item_ch })
    }
    this.dictionariesByType = lists
  }

  getDictOptions(type: string): Option[] | undefined {
    return this.dictionariesByType[type]
  }

  /** The empty text for a value that the dictionary doesn't know. */
  getDictDisp(type: string, value: unknown): string {
    if (value == null) return ''
    return this.getDictOptions(type)?.find((option) => String(option.value) === String(value))?.disp ?? ''
  }

  /** The next user may belong to another school. */
  forget() {
    this.dictionariesByType = {}
  }
}

import { reactive } from 'vue'
import type { Option } from '../backend/dictionary'
import type { FileInfo } from '../backend/files'
import type { Row } from '../backend/records'
import type { BasePage } from './BasePage'
import { messageFor } from './checks'
import { shownColumn, wordFor } from './fields'
import type { FieldInfo } from './metadata'

/** One field of a screen, bound to the record that holds its value. */
export class Field {
  isTouched = false
  /** The record that a picker chose. */
  private picked?: Row = undefined
  /** The files of the group that the value names. */
  private group: FileInfo[] = []

  constructor(
    readonly ctrl: BasePage,
    readonly info: FieldInfo,
  ) {
    return reactive(this) as this
  }

  get value() {
    return this.record[this.info.name]
  }

  set value(value: unknown) {
    this.record[this.info.name] = value
    void this.onFieldValueChange()
  }

  setObjectValue(picked: Row | undefined) {
    const [valueCol] = this.info.dispLoader?.valueList ?? []
    this.picked = picked
    this.value = picked && valueCol ? picked[valueCol] : null
  }

  getDispValue(): unknown {
    const { dispLoader } = this.info
    if (this.picked && dispLoader) return this.picked[shownColumn(dispLoader)]
    return wordFor(this.value, this.info, this.ctrl.app.dictionary)
  }

  get options(): Option[] {
    const { options = [] } = this.info
    return typeof options === 'string' ? (this.ctrl.app.dictionary.getDictOptions(options) ?? []) : options
  }

  get files(): FileInfo[] {
    if (this.info.editor === 'filelist') return this.value ? this.group : []
    return this.value ? [{ fileurl: String(this.value) }] : []
  }

  /** Forgets a file that the school has no more. */
  dropFile({ fileurl }: FileInfo) {
    if (this.info.editor === 'filelist') this.group = this.group.filter((file) => file.fileurl !== fileurl)
    else this.value = ''
  }

  get isHidden(): boolean {
    return !!this.ctrl.evaluate(this.info.hidden, { record: this.record })
  }

  get message(): string {
    return this.isHidden ? '' : messageFor(this.info, this.value)
  }

  clear() {
    this.setObjectValue(undefined)
    this.isTouched = false
  }

  /** After the value has changed, also when a read brought a new record. */
  async onFieldValueChange(): Promise<void> {
    if (this.info.editor !== 'filelist' || !this.value) return
    const file_no = this.value
    const files = await this.ctrl.app.files.filesOf(String(file_no))
    if (files && file_no === this.value) this.group = files
  }

  private get record(): Row {
    return this.info.namePrefix === 'filters' ? this.ctrl.filters : this.ctrl.mainModel
  }
}

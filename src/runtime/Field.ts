import { reactive } from 'vue'
import type { Option } from '../backend/dictionary'
import { Fact, itself } from '../backend/Fact'
import type { FileInfo } from '../backend/files'
import { isSameText, textOf, type Row } from '../backend/records'
import { usersOf } from '../backend/userList'
import { plainTime } from '../ui/dates/dateText'
import { messageFor } from './checks'
import type { DeclaredScreen, FieldInfo } from './metadata'
import { orElse } from './slips'
import { shownColumn, wordFor } from './words'

/** One field of a screen, bound to its column of the screen's `record`. */
export class Field {
  /** Whether the user has left the field once. From then on its error message shows. */
  isTouched = false
  /** The value that the form filled in by itself. */
  firstValue: unknown = undefined
  private picked?: Row = undefined
  /** The files of the group that the value names. Only a field of the editor "filelist" has one. */
  readonly group?: Fact<FileInfo[]>
  /** The number of the file group that `group` was last read for. */
  private file_no: unknown = undefined

  constructor(
    readonly ctrl: DeclaredScreen,
    readonly info: FieldInfo,
  ) {
    const field = reactive(this) as this
    if (info.editor === 'filelist')
      this.group = Fact.of(() => ctrl.app.files.filesOf(String(field.value)), { as: itself })
    return field
  }

  get value(): Row[string] {
    const { computed, name } = this.info
    return computed ? this.ctrl.evaluate(computed) : this.ctrl.record[name]
  }

  set value(value) {
    this.ctrl.record[this.info.name] = value
    void this.onFieldValueChange()
  }

  /** The value as the servers write it: "2019-05-10 09:30:00", "2019-05-10" or "09:30:00" for times. */
  get serviceValue(): unknown {
    const { value } = this
    const { editor, isReadonly, namePrefix } = this.info
    // A new record is sent without the value. In a stored record null clears it; an empty value or 0 stays.
    if (this.isRuledOut) return namePrefix === 'filters' ? undefined : value && null
    if (typeof value !== 'string' || isReadonly) return value // read-only values are sent back unchanged
    if (editor === 'datetime') return plainTime(value).replace('T', ' ').slice(0, 19)
    if (editor === 'date') return plainTime(value).slice(0, 10)
    return editor === 'time' && /^\d+:\d+$/.test(value) ? `${value}:00` : value
  }

  /** Returns the record that the user chose in a picker. */
  getObjectValue(): Row | undefined {
    const [valueCol] = this.info.dispLoader?.valueList ?? []
    // The value may have changed since the user picked this row: by a read, or by another picker.
    return valueCol && this.picked?.[valueCol] === this.value ? this.picked : undefined
  }

  setObjectValue(picked: Row | undefined) {
    const [valueCol] = this.info.dispLoader?.valueList ?? []
    this.picked = picked
    this.value = picked && valueCol ? picked[valueCol] : null
  }

  /** Returns the value as the user sees it. */
  getDispValue(): unknown {
    const { value } = this
    const { display, dispLoader } = this.info
    const picked = this.getObjectValue()
    if (picked) return picked[shownColumn(dispLoader!)]
    if (display) return orElse(value, () => this.ctrl.evaluate(display, { value }))
    return wordFor(value, this.readOptions ?? this.info.options, this.ctrl.app.dictionary)
  }

  /** The displayed value as a string. */
  get text(): string {
    const { editor } = this.info
    if (editor === 'user_list')
      return usersOf(this.value)
        .map((user) => user.user_disp)
        .join(';')
    return textOf(this.getDispValue())
  }

  get options(): Option[] {
    const options = this.readOptions ?? this.info.options ?? []
    return typeof options === 'string' ? (this.ctrl.app.dictionary.getDictOptions(options) ?? []) : options
  }

  /** Reads the options again if they are missing. Resolves to whether they are known now. */
  async askOptions(): Promise<boolean> {
    const { options, optionLoader, name } = this.info
    const known = typeof options === 'string' ? await this.ctrl.app.dictionary.lists.known() : options
    if (optionLoader && !this.readOptions) await this.ctrl.loadLookup(name)
    return !!(this.readOptions ?? known)
  }

  private get readOptions(): Option[] | undefined {
    const { optionLoader, name } = this.info
    if (!optionLoader?.valueList) return undefined
    const [stored] = optionLoader.valueList
    return this.ctrl.lookups[name]?.map((row) => ({
      value: row[stored],
      disp: row[shownColumn(optionLoader)],
    }))
  }

  get files(): FileInfo[] {
    if (this.info.editor === 'filelist') return this.value ? (this.group?.value ?? []) : []
    return this.value ? [{ fileurl: String(this.value) }] : []
  }

  /** False if the file group is known to be empty, even though the value still holds the group's number. */
  get hasFiles(): boolean {
    return !!this.value && this.group?.value?.length !== 0
  }

  /** Forgets a file that was deleted on the server. */
  dropFile({ fileurl }: FileInfo) {
    if (this.group) this.group.set(this.files.filter((file) => file.fileurl !== fileurl))
    else this.value = ''
  }

  get isHidden(): boolean {
    const { hidden } = this.info
    return this.isRuledOut || (typeof hidden === 'function' ? !!this.ctrl.evaluate(hidden) : !!hidden)
  }

  private get isRuledOut(): boolean {
    const { onlyIf } = this.info
    return !!onlyIf && !this.ctrl.evaluate(onlyIf)
  }

  get isReadonly(): boolean {
    return !!this.info.isReadonly || this.ctrl.isFormLocked
  }

  /** The error message for the value, or "" if it is valid. */
  get message(): string {
    if (this.isHidden && !this.info.isChecked) return ''
    return messageFor(this.info, this.group && !this.hasFiles ? '' : this.value)
  }

  clear() {
    this.picked = undefined
    this.value = this.info.inputType === 'number' ? undefined : null // an empty number is not sent at all
    this.isTouched = false
  }

  /** Reads the files of the group. Called after each change of the value, also by a read of the record. */
  async onFieldValueChange(): Promise<void> {
    if (!this.group || !this.value) return
    const isOther = !isSameText(this.file_no, this.value)
    this.file_no = this.value
    await this.group.refresh({ isOther })
  }

  /** Shows files that were just uploaded, even if the next read of the group fails. */
  addFiles(files: FileInfo[]) {
    const others = this.files.filter((old) => !files.some(({ fileurl }) => fileurl === old.fileurl))
    this.group!.set([...others, ...files])
    this.file_no = files[0]?.file_no
    this.value = this.file_no
  }
}

import { defineAsyncComponent, type Component } from 'vue'
import type { Editor } from '../../metadata'
import FilesControl from './FilesControl.vue'
import InputControl from './InputControl.vue'
import PickerControl from './PickerControl.vue'
import TextControl from './TextControl.vue'

// Wheels and options bring half of Ionic along, which a list can do without until somebody filters it.
const SelectControl = defineAsyncComponent(() => import('./SelectControl.vue'))
const DateControl = defineAsyncComponent(() => import('./DateControl.vue'))

/** What a field is entered with. */
export const controls: Record<Editor, Component> = {
  input: InputControl,
  textarea: InputControl,
  select: SelectControl,
  date: DateControl,
  datetime: DateControl,
  time: DateControl,
  finder: PickerControl,
  user_list: PickerControl,
  finderimg: FilesControl,
  filelist: FilesControl,
  text: TextControl,
  paragraph: TextControl,
  note: TextControl,
}

import { defineAsyncComponent, type Component } from 'vue'
import type { Editor } from '../../metadata'
import FilesControl from './FilesControl.vue'
import InputControl from './InputControl.vue'
import PickerControl from './PickerControl.vue'
import TextControl from './TextControl.vue'

// Loaded on demand: these two import much of Ionic, which a list needs only once the user opens its filters.
const SelectControl = defineAsyncComponent(() => import('./SelectControl.vue'))
const DateControl = defineAsyncComponent(() => import('./DateControl.vue'))

/** The input control of each editor. */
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

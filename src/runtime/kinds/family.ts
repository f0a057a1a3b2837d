import { markRaw } from 'vue'
import type { Services } from '../../backend/services'
import type { NavParams } from '../../ui/screen/Screen'
import { BasePage } from '../BasePage'
import type {
  ActionInfo,
  Behaviour,
  Column,
  Columns,
  Definition,
  ExecutorInfo,
  FieldInfo,
  Group,
  LinkInfo,
  LoaderInfo,
  Mark,
  Section,
} from '../metadata'

// The common part of all kinds of declared screens. A kind sets defaults, and a declaration overrides them.
// If a declaration is not enough, extend the class that it creates: class X extends processAdd({ … }) { … }.

export interface Family<Name extends string> extends Behaviour<Name> {
  /** The service that stores the records, without a suffix such as "_select". */
  service: string
  /** Changes the default actions of the kind, removes one with `false`, or adds others. */
  actions?: Actions<Name>
  /** Replaces the default sections of the kind. */
  sections?: Section[]
}

/** A declaration whose column names are inferred from its `columns` alone, and checked everywhere else. */
export type WithColumns<Name extends string> = { columns: Columns<Name> }

/** `executor` and `link` are merged key by key. `undefined` removes a default, such as `confirm`. */
export type Actions<Name extends string = string> = Record<
  string,
  | false
  | (Omit<ActionInfo<Name>, 'executor' | 'link'> & {
      /** Renames a default action on this screen. */
      name?: string
      executor?: Partial<ExecutorInfo<Name>>
      link?: Partial<LinkInfo<Name>>
    })
>

/** The name of a column, alone or with marks that change the column on this screen. */
export type FieldOf<Name extends string = string> = Name | readonly [name: Name, ...marks: Mark<Name>[]]

export interface Generated {
  new (app: Services, navParams?: NavParams): BasePage
  definition: Definition
}

/** Creates the class of a screen from its definition. Screens that fit no kind call it directly. */
export function generated(definition: Definition): Generated {
  // Definitions never change, and Vue must not make the components in them reactive.
  for (const fixed of [definition, ...definition.fieldInfos]) markRaw(fixed)
  return class extends BasePage {
    static definition = definition
    constructor(app: Services, navParams?: NavParams) {
      super(app, navParams, definition)
    }
  }
}

/** Creates a screen from the default definition of its kind and the overrides in its declaration. */
export function screenOf(it: Omit<Family<string>, 'service'>, usual: Omit<Definition, 'title'>): Generated {
  const { title, slots, prefill, on, onClose, actions = {} } = it
  return generated({
    ...usual,
    ...{ title, slots, prefill, on, onClose },
    sections: it.sections ?? usual.sections,
    refreshWhenViewEnter: it.refreshWhenViewEnter ?? usual.refreshWhenViewEnter,
    canPull: it.canPull ?? usual.canPull,
    lookups: { ...choiceLoaders(usual.fieldInfos), ...it.lookups },
    actionInfos: adjusted(usual.actionInfos, actions),
  })
}

function adjusted(usual: Record<string, ActionInfo>, actions: Actions): Record<string, ActionInfo> {
  const all = { ...usual }
  for (const [name, change] of Object.entries(actions)) {
    const before = all[name]
    if (!change) {
      if (!before) throw new Error(`no default action "${name}" to remove`)
      delete all[name]
      continue
    }
    const { name: _name, ...action } = { ...before, ...change }
    if (change.executor) action.executor = { ...before?.executor, ...change.executor }
    if (change.link) action.link = { ...before?.link, ...change.link }
    if (!isWhole(action)) throw new Error(`action "${name}" is incomplete, and no default action`)
    all[name] = action
  }
  const nameOf = (usual: string) => (actions[usual] || undefined)?.name ?? usual
  return Object.fromEntries(Object.entries(all).map(([name, action]) => [nameOf(name), action]))
}

/** Returns false for an action that does nothing, for instance because the name of a default action is misspelt. */
function isWhole(action: Exclude<Actions[string], false>): action is ActionInfo {
  const { executor, link, invocation, postActions } = action
  if (executor) return !!executor.service && !!executor.queryMethod
  return link ? !!link.url : !!(invocation ?? postActions)
}

/** Returns the loaders of all pickers and selects whose choices are read when the form opens. */
function choiceLoaders(fields: FieldInfo[]): Record<string, LoaderInfo> {
  return Object.fromEntries(
    fields.flatMap(({ name, dispLoader, optionLoader, isReadonly }) => {
      const loader = optionLoader ?? dispLoader
      return loader && !isReadonly && loader.defaultLoad !== false ? [[name, loader]] : []
    }),
  )
}

/** Returns the fields of a screen. `adapt` changes the columns for the kind; the screen's marks override it. */
export function fieldsOf(
  columns: Columns,
  fields: readonly FieldOf[],
  namePrefix: Group,
  adapt = (column: Column) => column,
): FieldInfo[] {
  return fields.map((field) => {
    const [name, ...marks] = typeof field === 'string' ? [field] : field
    const column = columns[name]
    if (!column) throw new Error(`no column "${name}"`)
    const info: FieldInfo = Object.assign({ name, namePrefix }, adapt(column), ...marks)
    const isTyped = !info.computed && !['text', 'paragraph', 'note'].includes(info.editor)
    return isTyped ? info : { ...info, isReadonly: true }
  })
}

/** Removes rules, star and default time, for screens that don't validate their fields. */
export function withoutRules({
  rules: _rules,
  star: _star,
  needDefault: _default,
  ...column
}: Column): Column {
  return column
}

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

// What all kinds of generated screen share. A kind fills in what is usual; a declaration says the rest.
// What a declaration can't say, a class of the screen's own can: class X extends processAdd({ … }) { … }.

export interface Family<Name extends string> extends Behaviour<Name> {
  /** Where the records are kept: the service without suffix. */
  service: string
  /** Adjusts the kind's actions, takes one away with `false`, or adds others. */
  actions?: Actions<Name>
  /** In place of the kind's own. */
  sections?: Section[]
}

/** A declaration whose column names are inferred from its `columns` alone, and checked everywhere else. */
export type WithColumns<Name extends string> = { columns: Columns<Name> }

/** An executor and a link are adjusted key by key; `undefined` takes a key away, such as `confirm`. */
export type Actions<Name extends string = string> = Record<
  string,
  | false
  | (Omit<ActionInfo<Name>, 'executor' | 'link'> & {
      /** The name that a usual action has on this screen. */
      name?: string
      executor?: Partial<ExecutorInfo<Name>>
      link?: Partial<LinkInfo<Name>>
    })
>

/** A column as the family has it, or with the marks that it has on this screen. */
export type FieldOf<Name extends string = string> = Name | readonly [name: Name, ...marks: Mark<Name>[]]

export interface Generated {
  new (app: Services, navParams?: NavParams): BasePage
  definition: Definition
}

/** Makes a screen of a definition. The few screens that are of no kind call it themselves. */
export function generated(definition: Definition): Generated {
  // They never change, and they hold components.
  for (const fixed of [definition, ...definition.fieldInfos]) markRaw(fixed)
  return class extends BasePage {
    static definition = definition
    constructor(app: Services, navParams?: NavParams) {
      super(app, navParams, definition)
    }
  }
}

/** The kind's usual definition, with what the declaration says otherwise. */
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
      if (!before) throw new Error(`no action "${name}" to take away`)
      delete all[name]
      continue
    }
    const { name: _name, ...action } = { ...before, ...change }
    if (change.executor) action.executor = { ...before?.executor, ...change.executor }
    if (change.link) action.link = { ...before?.link, ...change.link }
    if (!isWhole(action)) throw new Error(`action "${name}" is neither a usual one nor complete`)
    all[name] = action
  }
  const nameOf = (usual: string) => (actions[usual] || undefined)?.name ?? usual
  return Object.fromEntries(Object.entries(all).map(([name, action]) => [nameOf(name), action]))
}

/** A misspelt name of a usual action would otherwise pass as a new action that does nothing. */
function isWhole(action: Exclude<Actions[string], false>): action is ActionInfo {
  const { executor, link, invocation, postActions } = action
  if (executor) return !!executor.service && !!executor.queryMethod
  return link ? !!link.url : !!(invocation ?? postActions)
}

/** What the pickers and selects of a form offer is read when it opens. */
function choiceLoaders(fields: FieldInfo[]): Record<string, LoaderInfo> {
  return Object.fromEntries(
    fields.flatMap(({ name, dispLoader, optionLoader, isReadonly }) => {
      const loader = optionLoader ?? dispLoader
      return loader && !isReadonly && loader.defaultLoad !== false ? [[name, loader]] : []
    }),
  )
}

/** `adapt` says what the kind makes of a family's column; the screen's own marks hold over that. */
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

/** Rules and stars belong to the form that files a record. */
export function withoutRules({
  rules: _rules,
  star: _star,
  needDefault: _default,
  ...column
}: Column): Column {
  return column
}

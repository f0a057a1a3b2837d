// Finds the app's forms, and fills them in with the values of a record that the school already has.
import type { School } from '../school/school'
import { schools } from '../school/schools'
import { isEmpty, type Row } from '../src/backend/records'
import type { DeclaredScreen, Definition, ExecutorInfo, FormField } from '../src/runtime'
import { terms } from '../src/screens/delivery/terms'
import { change } from '../src/testing/change'
import { screens, type Phone } from './Phone'
import type { World } from './World'

export interface Form {
  name: string
  executor: ExecutorInfo
  /** The action of the form's button: the write itself, or an action that checks something before the write. */
  button: string
}

/** Returns all forms whose write fulfils the condition. */
export function formsThat(isWanted: (executor: ExecutorInfo) => boolean | undefined): Form[] {
  return [...screens].flatMap(([name, screen]) => {
    const { actionInfos = {} } = 'definition' in screen ? (screen.definition as Definition) : {}
    const actions = Object.entries(actionInfos)
    const write = actions.find(([, { submitForm, executor }]) => submitForm && executor)
    const executor = write?.[1].executor
    if (!executor || !isWanted(executor)) return []
    const [button] = write[1].place
      ? write
      : actions.find(([, { place, invocation }]) => place === 'button' && invocation)!
    return [{ name, button, executor }]
  })
}

/**
 * Tells whether a school uses a form. A school may lack the form's process, and a form that is made for one edition has
 * that edition in its name.
 */
export const isUsedAt =
  ({ info, processes }: School) =>
  ({ name, executor: { procName } }: Form) =>
    (!procName || processes.has(procName)) &&
    !schools.some(({ edition }) => edition !== info.edition && name.toLowerCase().includes(edition))

/** Returns the newest record of the form's service, as an example of valid values, and its author's phone. */
export function sampleOf(world: World, { executor }: Form): { sample: Row; phone: Phone } {
  const { id: _, proc_state, create_user, ...sample } = world.rows(executor.service).at(-1) ?? {}
  return { sample, phone: world.phone(create_user ?? sample.merchant_no ?? sample.user_number ?? 'T1002') }
}

export const isOpen = ({ isHidden, isReadonly }: FormField) => !isHidden && !isReadonly

/** Fills in a form and returns the typed values. */
export async function fillIn(phone: Phone, form: DeclaredScreen, sample: Row): Promise<Row> {
  const typed: Row = {}
  // In this order, because some fields appear only when those before them are filled in.
  for (const field of form.fields) {
    if (!isOpen(field)) continue
    const { name } = field.info
    if (!isEmpty(sample[name])) await phone.does(() => (field.value = sample[name]))
    else if (field.message) await phone.does(() => change(field))
    else continue
    typed[name] = field.value
  }
  if (form.definition.lines && !form.lines) {
    phone.picks = async (entry) => {
      await fillIn(phone, entry as DeclaredScreen, {})
      await phone.button(entry as DeclaredScreen, 'return')!()
    }
    await phone.does(phone.button(form, 'addchild')!)
  }
  terms(form).areAccepted = true
  return typed
}

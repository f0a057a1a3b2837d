// The app's forms, and how people fill them in: with what somebody has handed in before.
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
  /** The action that a tap on its button runs, which checks something first where the write has none. */
  button: string
}

/** All forms whose write is of this kind. */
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

/** A school lacks some processes, and the forms that are made for another one, which their names tell. */
export const isUsedAt =
  ({ info, processes }: School) =>
  ({ name, executor: { procName } }: Form) =>
    (!procName || processes.has(procName)) &&
    !schools.some(({ edition }) => edition !== info.edition && name.toLowerCase().includes(edition))

/** What somebody has filed before shows what a form takes, and who fills it in. */
export function sampleOf(world: World, { executor }: Form): { sample: Row; phone: Phone } {
  const { id: _, proc_state, create_user, ...sample } = world.rows(executor.service).at(-1) ?? {}
  return { sample, phone: world.phone(create_user ?? sample.merchant_no ?? sample.user_number ?? 'T1002') }
}

export const isOpen = ({ isHidden, isReadonly }: FormField) => !isHidden && !isReadonly

/** Gives what was typed. */
export async function fillIn(phone: Phone, form: DeclaredScreen, sample: Row): Promise<Row> {
  const typed: Row = {}
  // In their order, since some show only when those before them are filled in.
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

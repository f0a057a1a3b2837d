// Somebody files an application or another record, on any of the app's forms; and the very same again, on purpose.
import { expect } from 'vitest'
import { schools } from '../school/schools'
import type { Definition, FormField } from '../src/runtime'
import { means } from './person'
import { screens } from './Phone'
import { worlds } from './World'

/** These want more than their fields: lines, consent, a choice from the screen before, or a school of their own. */
const others = [
  'classroomTakeAdd',
  'collegeRequestInfoAdd',
  'distributionApplyAdd',
  'evaluationAdd',
  'evaluationOrderAdd',
  'meetingroomApplyAdd',
  'merchantDishesAdd',
  'merchantDishesFlavorAdd',
  'minutesPublishApplyAdd',
  'orderServiceAdd',
  'payDetail',
  'payDetailAdd',
  'procurementApplyAdd',
  'replyAdd',
  'requestInfoAdd',
  'userEvaluatedAdd',
]

const forms = [...screens].flatMap(([name, screen]) => {
  const { actionInfos = {} } = 'definition' in screen ? (screen.definition as Definition) : {}
  const [button, { executor } = {}] =
    Object.entries(actionInfos).find(([, { submitForm, executor }]) => submitForm && executor) ?? []
  const isAddition = executor && /startProc|add/i.test(executor.queryMethod) && !executor.isResubmission
  return isAddition && !others.includes(name) ? [{ name, button: button!, service: executor.service }] : []
})

worlds(async (world) => {
  const { dice, school } = world
  const foreign = schools.map(({ edition }) => edition).filter((edition) => edition !== school.info.edition)
  const isForeign = (form: string) => foreign.some((edition) => form.toLowerCase().includes(edition))
  const { name, button, service } = dice.pick(forms.filter((form) => !isForeign(form.name)))
  // What somebody has filed before shows what the form takes.
  const { create_user = 'T1002', proc_state: _, ...sample } = world.rows(service).at(-1)!
  const phone = world.phone(create_user)
  const isOpen = ({ info, isHidden, isReadonly }: FormField) =>
    !isHidden && !isReadonly && sample[info.name] != null

  for (let errands = 1 + dice.upTo(2); errands > 0; errands--) {
    if (dice.chance(0.5)) sample.remark = `第${errands}份`
    let typed = {}
    await means(phone, {
      what: `to file ${name}`,
      async prepare() {
        const form = phone.on(name) ?? (await phone.open(name))
        // In their order, since some show only when those before them are filled in.
        for (const field of form.fields)
          if (isOpen(field)) await phone.does(() => (field.value = sample[field.info.name]))
        typed = Object.fromEntries(
          form.fields.filter(isOpen).map(({ info }) => [info.name, sample[info.name]]),
        )
        return phone.button(form, button)
      },
      stored: () => world.rows(service).length,
    })
    expect(world.rows(service).at(-1)).toMatchObject(typed)
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))
  }
})

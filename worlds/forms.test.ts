// A user files an application or another record, on any of the app's forms, and perhaps an identical one on purpose.
import { expect } from 'vitest'
import { fillIn, formsThat, isUsedAt, sampleOf } from './filling'
import { means } from './person'
import { worlds } from './World'

/**
 * The forms that are not tried here: they belong to something that is chosen on another screen and can be used only
 * once, such as a free room. Other simulations try most of them.
 */
const others = [
  'classroomTakeAdd',
  'evaluationAdd',
  'evaluationOrderAdd',
  'meetingroomApplyAdd',
  'orderServiceAdd',
  'payDetail',
  'payDetailAdd',
  'replyAdd',
]

const forms = formsThat(
  ({ queryMethod, isResubmission }) => /startProc|add/i.test(queryMethod) && !isResubmission,
).filter(({ name }) => !others.includes(name))

worlds(async (world) => {
  const { dice } = world
  const form = dice.pick(forms.filter(isUsedAt(world.school)))
  const { name, button, executor } = form
  const { phone, sample } = sampleOf(world, form)

  for (let errands = 1 + dice.upTo(2); errands > 0; errands--) {
    if (dice.chance(0.5)) sample.remark = `第${errands}份`
    let typed = {}
    await means(phone, {
      what: `to file ${name}`,
      async prepare() {
        const form = phone.on(name) ?? (await phone.open(name, sample))
        typed = await fillIn(phone, form, sample)
        return phone.button(form, button)
      },
      stored: () => world.rows(executor.service).length,
    })
    expect(world.rows(executor.service).at(-1)).toMatchObject(typed)
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))
  }
})

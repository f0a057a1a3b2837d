// An application comes back to its applicant, who reads why, corrects it and hands it in again; perhaps twice.
import { expect } from 'vitest'
import { day } from '../school/area'
import { askerAt } from '../school/testing'
import { isEmpty, textOf, type Row } from '../src/backend/records'
import type { DeclaredScreen } from '../src/runtime'
import { ProcDetailPage } from '../src/screens/approvals/ProcDetailPage'
import type { AutodlgPage } from '../src/screens/pickers/pickers'
import { change } from '../src/testing/change'
import { fillIn, formsThat, isOpen, isUsedAt, sampleOf } from './filling'
import { means, reads } from './person'
import { having, worlds } from './World'

const starts = formsThat(({ queryMethod }) => queryMethod === 'startProc')
const editForms = starts.filter(({ executor }) => executor.isResubmission)

worlds(async (world) => {
  const { dice, school } = world
  const form = dice.pick(editForms.filter(isUsedAt(school)))
  const nameOf = (kind: string) => form.name.replace('Update', kind)
  const { sample, phone } = sampleOf(world, form)
  const { service } = form.executor
  const proc_instance_no = await file()

  for (let times = 1 + dice.upTo(1); times > 0; times--) {
    const remark = `请更正${times}`
    askerAt(school)(world.row('instances', { proc_instance_no }).handler, 'approval', {
      proc_instance_no,
      data: { proc_result: dice.pick(['return_to_start', 'return_to_last']), remark },
    })
    await readWhy(remark)
    await handInAgain()
  }

  async function file() {
    const before = world.rows(service).length
    const add = starts.find(({ name }) => name === nameOf('Add'))!
    const slot = { use_date: day(30), begin_time: '08:30', end_time: '12:00' }
    const screen = await phone.open(add.name, { ...sample, room_id: sample.meeting_room_id, ...slot })
    await fillIn(phone, screen, sample)
    await phone.does(phone.button(screen, add.button)!)
    await phone.leave()
    expect(world.rows(service), `filed on ${add.name}`).toHaveLength(before + 1)
    return world.rows(service).at(-1)!.proc_instance_no
  }

  /** Opens the application from the work hub or from its own list, which leads to its detail or to the edit form. */
  async function open(): Promise<DeclaredScreen | undefined> {
    const list = await reads(phone, dice.pick(['workManageList', nameOf('List')]))
    const item = list.list!.rows.find(having({ proc_instance_no }))
    if (!item) return undefined
    await phone.does(() => list.openRow(item))
    return phone.top as DeclaredScreen
  }

  async function readWhy(remark: string) {
    const screen = (await open())!
    await phone.does(phone.button(screen, 'procInfoLink')!)
    expect(phone.on(ProcDetailPage)!.records.value).toContainEqual(expect.objectContaining({ remark }))
    expect(phone.on(form.name) ?? phone.button(screen, 'editLink'), `the way to ${form.name}`).toBeDefined()
    await phone.leave()
  }

  /** Corrects one field and submits the application again. Nothing else may change. */
  async function handInAgain() {
    const rounds = () => world.rows('records', { proc_instance_no, proc_result: 'init' }).length
    const { proc_state: _, handle_user: __, ...before } = world.row(service, { proc_instance_no })
    let corrected: string | undefined // chosen at the first try and kept
    let sent: Row = {}
    await means(phone, {
      what: `to correct ${form.name}`,
      async prepare() {
        if (!phone.on(form.name)) {
          const detail = await open()
          const edit = detail?.actionInfos.editLink && phone.button(detail, 'editLink')
          if (edit) await phone.does(edit)
        }
        const edit = phone.on(form.name)
        if (!edit?.isRecordRead) return undefined
        // Not the beginning of a period, which the form only accepts before its end.
        const beginnings = edit.fields.map(({ info }) => info.notBefore)
        const choices = edit.fields.filter((field) => isOpen(field) && !beginnings.includes(field.info.name))
        corrected ??= dice.pick(choices).info.name
        const field = edit.field(corrected)
        let isUnread = false
        phone.picks = async (picker) => {
          const { found } = (picker as AutodlgPage).search
          await found.refresh()
          isUnread = found.hasFailed
          return found.value?.find((row) => row[field.info.dispLoader!.valueList![0]!] !== field.value)
        }
        if (textOf(field.value) === textOf(before[corrected])) await phone.does(() => change(field))
        if (isUnread) return undefined
        const also = Object.values(field.info.fieldsMap4Finder ?? {}) as string[]
        const conditional = edit.fields.filter(({ info }) => info.onlyIf).map(({ info }) => info.name)
        const names = [corrected, ...also, ...conditional]
        // The name of what was picked changes too. If the form doesn't send it, the server adds it.
        const shown = edit.fields.filter(({ info }) => also.includes(info.name))
        sent = {
          ...Object.fromEntries(shown.map(({ info, value }) => [info.name, value])),
          ...edit.valuesOf(names),
          ...edit.evaluate(form.executor.values, { item: {} }),
        }
        return phone.button(edit, form.button)
      },
      stored: rounds,
      async sees() {
        const hub = await reads(phone, 'workManageList')
        return rounds() - +hub.list!.rows.some(having({ proc_instance_no }))
      },
    })
    // The school calculates these, whatever was typed.
    const calculated = ['leave_days', 'leave_duration', 'expense_amount']
    const expected = Object.entries({ ...before, ...sent }).filter(
      ([name, value]) => !isEmpty(value) && !calculated.includes(name),
    )
    expect(world.row(service, { proc_instance_no })).toMatchObject(Object.fromEntries(expected))
  }
})

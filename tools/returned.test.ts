// Resubmits the returned applications of the demo schools, with every form that the app has for them.
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { Refusal, type Query, type Row } from '../school/query'
import { School } from '../school/school'
import { schools } from '../school/schools'
import { serve } from '../school/services'
import { registry } from '../src/app/registry'
import type { DeclaredScreen, FormField } from '../src/runtime'
import type { FieldInfo, Scope } from '../src/runtime/metadata'
import type { Generated } from '../src/runtime/kinds/family'
import { shownColumn } from '../src/runtime/words'
import { change } from '../src/testing/change'
import { fakeApp } from '../src/testing/fakeApp'

const updates = [...registry].filter(([name]) => name.includes('Update'))
const screens = await Promise.all(
  updates.map(async ([name, page]) => [name, (await page.load()).screen as Generated] as const),
)
const forms = screens.filter(([, Form]) => serviceOf(Form))

// The clock is set to May, because one school accepts no repayment date after 1 December.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-05-11T10:00:00') }))

describe.each(forms)('%s', (name, Form) => {
  it('does not change an application that is resubmitted without corrections', async () => {
    const { open, stored, toasts } = returnedTo(name, Form)
    const before = stored()
    await handIn(await open())
    expect([toasts, stored()]).toEqual([['提交成功'], before])
  })

  it('lets the applicant correct every entered field that the detail screen shows', async () => {
    const [entered, shown, taken] = await Promise.all(
      ['Add', 'Detail', 'Update'].map((kind) => fieldsOf(name.replace('Update', kind))),
    )
    const names = shown!.map((field) => field.name)
    const asked = entered!.filter((field) => isOpen(field) || field.computed).map((field) => field.name)
    const open = taken!.filter(isOpen)
    const corrected = open.flatMap(({ name, fieldsMap4Finder }) => [
      name,
      ...Object.values(fieldsMap4Finder ?? {}),
    ])
    expect(asked.filter((name) => names.includes(name) && !corrected.includes(name))).toEqual([])
  })

  it('stores all corrections and the name of each picked record, but no field that does not apply', async () => {
    const { open, stored, toasts } = returnedTo(name, Form)
    const form = await open()
    await correct(form)
    const fields = await correct(form) // changes the choices again: some fields of the first round no longer apply
    // The school calculates the sum of a report from its invoices.
    const typed = fields.filter(({ info }) => info.name !== 'expense_amount')
    const values = Object.fromEntries(typed.map(({ info, serviceValue }) => [info.name, serviceValue]))
    await handIn(form)
    const record = stored()
    expect([toasts, record]).toMatchObject([['提交成功'], values])

    const entered = await fieldsOf(name.replace('Update', 'Add'))
    const ruledOut = entered.filter(({ onlyIf }) => onlyIf && !onlyIf({ record } as Scope))
    expect(ruledOut.map((field) => field.name).filter((column) => column in record)).toEqual([])

    const again = await open()
    for (const field of fields) {
      const picked = field.getObjectValue()
      const { info, text } = again.field(field.info.name)
      if (!picked || text === String(field.value)) continue // some tables store only the key, not its name
      expect([info.label, text]).toEqual([info.label, picked[shownColumn(info.dispLoader!)]])
    }
  })
})

async function fieldsOf(name: string): Promise<FieldInfo[]> {
  const { screen } = await registry.get(name)!.load()
  return (screen as Generated).definition.fieldInfos
}

const isOpen = ({ isReadonly, hidden }: FieldInfo) => !isReadonly && hidden !== true

/** Returns the service to which the form resubmits an application, if it does. */
function serviceOf({ definition }: Generated): string | undefined {
  const actions = Object.values(definition?.actionInfos ?? {})
  return actions.find(({ executor }) => executor?.isResubmission)?.executor?.service
}

/** Starts the app for the applicant of the first returned application that this form can correct. */
function returnedTo(name: string, Form: Generated) {
  const info = schools.find(({ edition }) => name.toLowerCase().includes(edition)) ?? schools[0]
  const school = new School(info)
  const service = serviceOf(Form)!
  const { id, create_user } = school.store.rows(service).find(({ proc_state }) => proc_state === '待提交')!
  const user = school.account(create_user)!
  const ask = (method: string, query: Query) => {
    try {
      const data = [query.data ?? {}].flat()[0]!
      return serve(method, { query, data, user, url: new URL(`http://school/qvsys/${method}`), school })
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return { state: 'FAILURE', resultMessage: error.message }
    }
  }
  const { open, toasts } = fakeApp({
    user,
    school: info.edition,
    answer: (query, address) => ask(new URL(address).pathname.split('/').at(-1)!, query as Query),
    replies: { modal: async (_, params) => (await params!.search('')).data[2] }, // a record that no application has yet
  })
  const row = () => school.store.rows(service).find((row) => row.id === id)!
  return {
    toasts,
    open: () => open(Form, { id, proc_instance_no: row().proc_instance_no, biz_no: row().biz_no }),
    /** Returns the stored record, without the state of its process. */
    stored(): Row {
      const { proc_state: _state, handle_user: _user, ...columns } = row()
      return Object.fromEntries(Object.entries(columns).filter(([, value]) => value != null))
    },
  }
}

async function handIn(form: DeclaredScreen) {
  const [action] = Object.entries(form.actionInfos).find(([, { label, place }]) => place && label === '确认')!
  await form.onActionClick(action)
}

/** Changes every editable field of the form, from top to bottom. */
async function correct(form: DeclaredScreen): Promise<FormField[]> {
  const corrected = []
  for (const field of form.fields) {
    if (field.isHidden || field.isReadonly) continue
    await change(field)
    corrected.push(field)
  }
  return corrected
}

import { expect, it } from 'vitest'
import { fakeApp, rows } from '../testing/fakeApp'

it.each([{ service_interface_name: null }, { service_interface_name: '' }, {}])(
  'the row %j, which has no name, allows the actions without a service',
  async (row) => {
    const { app } = fakeApp({ answer: { srv_user_service_select: rows(row) } })
    await app.permissions.servicePermissions.refresh()
    expect(app.permissions.may('null')).toBe(true)
  },
)

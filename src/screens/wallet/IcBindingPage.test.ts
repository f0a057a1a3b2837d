import { expect, it } from 'vitest'
import { rows } from '../../testing/fakeApp'
import { fakeTill, soundAccount } from '../../testing/fakeTill'
import { IcBindingPage } from './IcBindingPage'

it('binds the card whose number the user has confirmed', async () => {
  const { app, open, seen, written } = fakeTill({
    school: {
      srv_stu_student_info_basic_select: rows({ name: '张三' }),
      srv_pay_qrcode_account_mgmt_select: soundAccount,
      srv_user_card_bind_service: { state: 'SUCCESS' },
    },
    stored: { user_id: '2001' },
  })
  app.users.user = { uid: '2001' }
  const screen = await open(IcBindingPage, { c: '60002001' })
  await screen.changepwd()
  expect(seen).toEqual(['确认您的信息无误？\n卡号：60002001', '绑定成功', 'closed'])
  expect(written('srv_user_card_bind_service')).toEqual([{ card_no: '60002001', user_number: 'T1' }])
  expect(app.users.user).toEqual({ uid: '2001', card_no: '60002001' }) // the hot-water meter screen sends this number
})

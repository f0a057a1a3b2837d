// Two students share a phone. What one of them reports must be stored once, and never in the other's name.
import { means, reads } from './person'
import { having, worlds } from './World'

const repairs = 'srv_oa_repair_srv_repair_apply'

worlds(async (world) => {
  const { dice } = world
  const phone = world.phone('S2001')

  for (let turns = 2 + dice.upTo(3); turns > 0; turns--) {
    const { user_number: create_user } = phone.user
    let hasTried = false
    const fault_desc = dice.pick(['灯坏了', '门锁坏了'])
    await means(phone, {
      what: `to report "${fault_desc}"`,
      async prepare() {
        if (hasTried && dice.chance(0.3)) await phone.handTo(create_user) // many users first try to sign in again
        hasTried = true
        const form = phone.on('repairApplyAdd') ?? (await phone.open('repairApplyAdd'))
        const typed = {
          repair_type: '其他',
          repair_location: '一楼',
          contact_phone: '13800138000',
          fault_desc,
        }
        for (const [name, value] of Object.entries(typed)) form.field(name).value = value
        return phone.button(form, 'apply')
      },
      sees: async () =>
        (await reads(phone, 'repairApplyList', 'mine')).list!.rows.filter(having({ fault_desc })).length,
      stored: () => world.rows(repairs, { create_user, fault_desc }).length,
    })
    if (dice.chance(0.3)) {
      world.school.passwordOf(phone.user).password = dice.pick(['654321', '123456']) // changed on another device
      world.network.passNight()
    }
    if (dice.chance(0.5)) await phone.handTo(create_user === 'S2001' ? 'S2002' : 'S2001')
  }
})

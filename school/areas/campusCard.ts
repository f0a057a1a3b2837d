// The campus card. Its balance is kept by an external card system.
import { menu, Refusal, valueOf, type Area, type Ask } from '../area'
import { takeSigned } from '../bank'
import type { Row } from '../query'

export default (): Area => ({
  tables: {
    cards: { hidden: true, rows: [] },
    userMenuService: [
      menu('校园卡办理', 'SchoolCardPage', 'card', { sys_name: 'REAR', for: 'staff', app_seq: 90 }),
    ],
  },

  services: {
    srv_newcapec_balance: (ask) => {
      if (valueOf(ask.query, 'card_no') !== ask.user.card_sid) throw new Refusal('没有查询到一卡通账户')
      return { ...cardOf(ask) }
    },

    // A top-up stays pending until the card next touches a card reader.
    srv_user_newcapec_recharge: (ask) => {
      const { apply_amount: amount, card_no } = ask.data
      if (!card_no || card_no !== ask.user.card_sid) throw new Refusal('一卡通与登录用户不符')
      const charge = { amount, trade_type: '一卡通充值', trade_details: `校园卡 ${card_no}` }
      return takeSigned(ask, charge, () => {
        const card = cardOf(ask)
        card.unsettle_amount = Number(card.unsettle_amount) + Number(amount)
      })
    },

    srv_user_card_bind_service: ({ data, user, school }) => {
      if (data.user_number !== user.user_number) throw new Refusal('只能绑定自己的校园卡')
      // "校园卡办理" stores the number of a new card in the student record.
      const record = school.store.rows('srv_stu_student_info_basic').find(({ uid }) => uid === user.uid)
      if (data.card_no !== (record?.phone_card ?? user.card_sid)) throw new Refusal('此卡不是发给您的')
      user.card_no = data.card_no
      return {}
    },
  },
})

function cardOf({ school, user }: Ask): Row {
  const cards = school.store.rows('cards')
  const known = cards.find((card) => card.student_id === user.card_sid)
  if (known) return known
  const { card_sid: student_id, real_name: student_name } = user
  const card = { student_id, student_name, card_balance: 36.5, unsettle_amount: 0 }
  cards.push(card)
  return card
}

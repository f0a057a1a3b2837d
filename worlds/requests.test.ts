// Staff ask their leaders for instructions. A leader answers, or forwards the request to another.
import { expect } from 'vitest'
import { schools } from '../school/schools'
import type { Row } from '../src/backend/records'
import { userListJson, type SelectedItem } from '../src/backend/userList'
import { means, reads } from './person'
import type { Phone } from './Phone'
import { having, worlds } from './World'

const requests = 'srv_oa_consult_request_info'
const replies = 'srv_oa_consult_reply_info'
const deliveries = 'srv_sys_public_receive_user'

const withLeaders = schools.filter(({ edition }) => edition !== 'tavro') // Tavro uses approval processes instead

worlds(async (world) => {
  const { dice, school } = world
  const list = `${school.info.edition}RequestList`
  const author = world.phone('T1001')
  const leaders = ['T1002', 'T1003', 'T1004'].map((number) => world.phone(number))
  const subjects = ['修路', '修桥']

  for (let errands = 1 + dice.upTo(1); errands > 0; errands--) {
    const asked = leaders.filter(() => dice.chance(0.4))
    const waiting = asked.length ? asked : [dice.pick(leaders)]
    const request = await ask(dice.pick(subjects), waiting)
    for (let answers = dice.upTo(3); waiting.length; answers--) {
      await passTime()
      const leader = waiting.shift()!
      const others = leaders.filter((one) => one !== leader && !waiting.includes(one))
      const next = others.length && answers > 0 ? dice.pick(others) : undefined
      await answer(request, leader, next)
      if (next) waiting.push(next)
      else break // one answer settles the request, even if other leaders were asked too
    }
    await passTime()
  }

  async function passTime() {
    if (dice.chance(0.5)) await world.pass(dice.upTo(dice.chance(0.2) ? 30 * 60 : 20) * 60_000)
  }

  /** Sends a request. It counts as stored once it has reached its leaders. */
  async function ask(consult_name: string, asked: Phone[]): Promise<Row> {
    const own = () => world.rows(requests, { create_user: 'T1001', consult_name })
    const before = own().length
    const leader_uid = userListJson(asked.map(({ user }) => user as SelectedItem))
    const filled = { consult_name, impt_level: '基建', pri_level: '普通', resume: '妥否，请批示', leader_uid }
    await means(author, {
      what: `to ask ${asked.map(nameOf)} about "${consult_name}"`,
      async prepare() {
        const form =
          author.on(`${school.info.edition}RequestAdd`) ??
          (await author.open(`${school.info.edition}RequestAdd`))
        for (const [name, value] of Object.entries(filled)) form.field(name).value = value
        return author.button(form, 'apply')
      },
      sees: async () =>
        (await reads(author, list, 'mine')).list!.rows.filter(having({ consult_name })).length,
      stored: () => own().filter(({ id }) => world.rows(deliveries, { request_id: id }).length).length,
    })
    expect(own()).toHaveLength(before + 1)
    const request = own().at(-1)!
    const reached = world.rows(deliveries, { request_id: request.id })
    expect(reached.map(({ user_number }) => user_number)).toEqual(asked.map(({ user }) => user.user_number))
    return request
  }

  /** Answers or forwards a request. This is complete once the leader's row in `deliveries` is marked as handled. */
  async function answer({ id, consult_name }: Row, leader: Phone, next?: Phone) {
    const reply_type = next ? '转交' : dice.pick(['同意', '拒绝'])
    const handled = () =>
      world.rows(deliveries, { request_id: id, user_number: leader.user.user_number, biz_status: '已处理' })
        .length
    const before = { handled: handled(), replies: world.rows(replies).length }
    const find = async () => (await reads(leader, list, 'tomy')).list!.rows.find(having({ id }))
    await means(leader, {
      what: `"${reply_type}" ${next ? nameOf(next) : ''} on "${consult_name}"`,
      async prepare() {
        if (!leader.on('replyAdd')) {
          const row = await find()
          const detail = row && (await leader.open('replyList', row))
          await leader.does(() => leader.button(detail, 'add')?.())
        }
        const form = leader.on('replyAdd')
        if (form) Object.assign(form.record, { reply_type_type: reply_type, reply_opinion: '请阅' })
        if (next)
          Object.assign(form?.record ?? {}, { leader_uid: next.user.user_number, leader_disp: nameOf(next) })
        return leader.button(form, 'apply')
      },
      sees: async () => before.handled + ((await find()) ? 0 : 1),
      stored: handled,
    })
    const written = world.rows(replies).slice(before.replies)
    expect(written.map((row) => [row.reply_type, row.leader_uid])).toEqual(
      next ? ['转交', '提交请示'].map((type) => [type, next.user.user_number]) : [[reply_type, undefined]],
    )
    expect(world.row(requests, { id }).proc_state).toBe(next ? '待批复' : '已批复')
  }
}, withLeaders)

const nameOf = ({ user }: Phone): string => user.user_disp

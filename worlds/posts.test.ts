// Two students post, comment, like, and take a like back; also the very same again, on purpose.
import { isLiked } from '../src/screens/life/circle/likes'
import { CircleDetail } from '../src/screens/life/circle/PostDetail'
import { means, reads } from './person'
import { having, worlds } from './World'

const [themes, likes] = ['srv_life_circle_theme_info', 'srv_life_circle_theme_upvote'] as const

worlds(async (world) => {
  const { dice } = world
  const students = ['S2002', 'S2003'].map((number) => world.phone(number))

  for (let errands = 3 + dice.upTo(4); errands > 0; errands--) {
    const phone = dice.pick(students)
    const create_user = phone.user.user_number
    const open = world.rows(themes, { theme_type: 'theme', is_no_upvote: '否' })
    const { id } = dice.pick([open[0]!, open.at(-1)!])
    await dice.pick([post, comment, like])()
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))

    async function post() {
      const theme = { theme_name: '找球友', circle_id: 1, theme_content: '周六下午' }
      await means(phone, {
        what: 'a post',
        async prepare() {
          const form = phone.on('themeInfoAdd') ?? (await phone.open('themeInfoAdd'))
          for (const [name, value] of Object.entries(theme)) form.field(name).value = value
          return phone.button(form, 'add')
        },
        sees: async () => (await reads(phone, 'myThemeInfoList')).list!.rows.filter(having(theme)).length,
        stored: () => world.rows(themes, { ...theme, create_user }).length,
      })
    }

    async function comment() {
      phone.types = dice.pick(['好', '同意'])
      const it = { create_user, parent_id: id, theme_content: phone.types }
      await means(phone, {
        what: `the comment "${phone.types}" on post ${id}`,
        async prepare() {
          const screen = phone.on(CircleDetail) ?? (await detail())
          return () => screen.addrevert()
        },
        sees: async () => (await detail()).commentList.value!.filter(having(it)).length,
        stored: () => world.rows(themes, it).length,
      })
    }

    async function like() {
      const hasLiked = () => world.rows(likes, { create_user, theme_id: id }).length > 0
      const isWanted = !hasLiked()
      await means(phone, {
        what: `${isWanted ? 'to like' : 'no longer to like'} post ${id}`,
        async prepare() {
          const screen = phone.on(CircleDetail) ?? (await detail())
          const isDone = isLiked(screen.dishobj.value!) === isWanted
          return isDone ? undefined : () => screen.likethis()
        },
        sees: async () => +(isLiked((await detail()).dishobj.value!) === isWanted),
        stored: () => +(hasLiked() === isWanted),
      })
    }

    /** The post with its comments. */
    async function detail() {
      for (;;) {
        await phone.leave()
        const screen = await phone.open(CircleDetail, { id })
        if (screen.dishobj.value && screen.commentList.isKnown) return screen
      }
    }
  }
})

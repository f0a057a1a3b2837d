// Two students comment on posts or second-hand goods, reply, like, take a like back, and delete what they have written.
import { expect } from 'vitest'
import { fleaMarket, posts } from '../src/screens/life/circle/boards'
import { isLiked, likeInPlace } from '../src/screens/life/circle/likes'
import type { PostDetail } from '../src/screens/life/circle/PostDetail'
import { means, reads } from './person'
import { having, worlds } from './World'

const boards = [
  { ...posts, screen: 'CircleDetail', tab: 'myall', key: 'parent_id', kind: { theme_type: 'theme' } },
  { ...fleaMarket, screen: 'CircleDetailSecond', tab: 'ershou', key: 'goods_id', kind: {} },
]

worlds(async (world) => {
  const { dice } = world
  const board = dice.pick(boards)
  const { service, likes, comments } = board
  const students = ['S2003', 'S2005'].map((number) => world.phone(number))

  for (let errands = 3 + dice.upTo(4); errands > 0; errands--) {
    const phone = dice.pick(students)
    const create_user = phone.user.user_number
    const { id } = world.row(service, { create_user: 'S2005', ...board.kind }) ?? {}
    if (!id) break
    await dice.pick([comment, comment, like, like, remove])()
    if (dice.chance(0.5)) await world.pass(dice.upTo(20 * 60_000))

    async function comment() {
      const isReply = dice.chance(0.5)
      const text = dice.pick(['好', '同意'])
      phone.types = text
      const isIt = having({ create_user, [comments.text]: text })
      await means(phone, {
        what: `${isReply ? 'to reply' : 'to comment'} "${text}"`,
        async prepare() {
          const screen = phone.on<PostDetail>(board.screen) ?? (await detail())
          const [thread] = isReply ? (screen.commentList.value ?? []) : []
          const other =
            thread && [thread, ...thread.revertlist].find((row) => row.create_user !== create_user)
          return () => (other ? screen.addrevertall(thread, other) : screen.addrevert())
        },
        sees: async () =>
          (await detail()).commentList.value!.flatMap((one) => [one, ...one.revertlist]).filter(isIt).length,
        stored: () => world.rows(comments.service, { [board.key]: id }).filter(isIt).length,
      })
    }

    async function like() {
      const hasLiked = () => world.rows(likes.service, { create_user, [likes.key]: id }).length
      const isWanted = !hasLiked()
      const isInList = dice.chance(0.5)
      await means(phone, {
        what: isWanted ? 'to like it' : 'to like it no longer',
        async prepare() {
          if (!isInList) {
            const screen = phone.on<PostDetail>(board.screen) ?? (await detail())
            return isLiked(screen.dishobj.value!) === isWanted ? undefined : () => screen.likethis()
          }
          const screen = phone.on('themeInfoList') ?? (await reads(phone, 'themeInfoList', board.tab))
          const row = screen.list!.rows.find(having({ id }))
          if (!row || isLiked(row) === isWanted) return undefined
          return () => likeInPlace(phone.app, board, row, () => screen.list!.reread(row))
        },
        sees: async () => +(isLiked((await detail()).dishobj.value!) === isWanted),
        stored: () => +(hasLiked() === +isWanted),
      })
    }

    async function remove() {
      if (create_user !== 'S2005') return
      await means(phone, {
        what: 'to delete it',
        async prepare() {
          const screen = phone.on<PostDetail>(board.screen) ?? (await detail())
          return screen.isAuthor ? () => screen.deletethis() : undefined
        },
        sees: async () => +!(await detail()).dishobj.value,
        stored: () => +!world.rows(service, { id }).length,
      })
      expect(world.rows(service, { create_user: 'S2005' }).some(having({ id }))).toBe(false)
    }

    /** Opens the post, and opens it again until its comments have loaded. */
    async function detail() {
      for (let tries = 0; ; tries++) {
        expect(tries, 'tries to read the post').toBeLessThan(20)
        await phone.leave()
        const screen = await phone.open<PostDetail>(board.screen, { id })
        if (screen.dishobj.isKnown && screen.commentList.isKnown) return screen
      }
    }
  }
})

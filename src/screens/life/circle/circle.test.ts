import { describe, expect, it, vi } from 'vitest'
import type { Row } from '../../../backend/records'
import { fakeApp, hold, refusal, rows, settled } from '../../../testing/fakeApp'
import { addresseeOf, fleaMarket, nameOf, photoOf, posts } from './boards'
import { handcomment, objectionTo } from './comments'
import { likeInPlace } from './likes'
import { themeInfoList } from './lists'
import { CircleDetail, CircleDetailSecond } from './PostDetail'

const stored = { state: 'SUCCESS', ids: [{ id: 90 }] }

it.each([
  [posts, { theme_type: 'comment' }, { theme_type: 'reply' }],
  [fleaMarket, { reply_user: '' }, { reply_user: 'S2' }],
])('sorts comments newest first, and their replies oldest first (%#)', (board, comment, reply) => {
  const threads = handcomment(board, [
    { ...comment, id: 1 },
    { ...reply, id: 2, reply_id: '1' },
    { ...comment, id: 3 },
    { ...reply, id: 4, reply_id: 1 },
    { ...reply, id: 5, reply_id: 99 },
  ])
  expect(threads.map(({ id, revertlist }) => [id, ...revertlist.map((row) => row.id)])).toEqual([
    [3],
    [1, 2, 4],
  ])
})

it('hides the name of an anonymous author, also in the replies to that author', () => {
  const hidden = { is_anonymous: '是', nickname: '李娜', create_user: 'S400', portrait_url: '/s400.png' }
  const named = { is_anonymous: '否', nickname: '张三', create_user: 'S1', portrait_url: '/s1.png' }
  const shown = [hidden, named].map((row) => [
    nameOf(posts, row),
    photoOf(row),
    addresseeOf({ reply_user: row.create_user }, [hidden, named]),
  ])
  expect(shown).toEqual([
    ['匿名', undefined, '匿名'],
    ['张三', '/s1.png', 'S1'],
  ])
})

it.each([
  ['', '回复内容为空回复失败'],
  [' ', undefined],
  ['字'.repeat(30), undefined],
  ['字'.repeat(31), '输入内容过长回复失败'],
])('the check of the comment "%s" returns %s', (text, objection) => {
  expect(objectionTo(text)).toBe(objection)
})

describe('a list', () => {
  it('sends a like or its removal once after a double tap, and keeps the like if the removal is refused', async () => {
    const { app, asked, held, toasts } = fakeApp({ answer: () => hold })
    const row: Row = { id: 5, upvote_id: '', upvote_count: '2' }
    const reread = vi.fn()
    async function tap(answer?: Row) {
      void likeInPlace(app, fleaMarket, row, reread)
      void likeInPlace(app, fleaMarket, row, reread)
      await settled()
      await held.at(-1)!.release(answer)
      return [row.upvote_id, row.upvote_count]
    }
    expect([await tap(stored), await tap(refusal('不行')), await tap(stored)]).toEqual([
      [90, 3],
      [90, 3],
      [null, 2],
    ])
    const serviceName = 'srv_life_flea_market_goods_upvote'
    const removal = {
      serviceName,
      queryMethod: 'commonDelete',
      interfaceName: 'delete',
      conditions: [{ id: 90 }],
    }
    expect(asked).toEqual([
      { serviceName, queryMethod: 'commonAdd', interfaceName: 'add', data: [{ goods_id: 5 }] },
      removal,
      removal,
    ])
    expect(toasts).toEqual(['不行'])

    expect(reread).not.toHaveBeenCalled()
    await tap()
    expect(reread).toHaveBeenCalledOnce()
  })

  it('shows each picture in its own row, whatever the order of the responses', async () => {
    const { open, held } = fakeApp({
      answer: {
        srv_life_circle_theme_info_select: rows(
          { id: 1, file_url: 'A' },
          { id: 2 },
          { id: 3, file_url: 'B' },
        ),
        srv_qvfile_service_select: hold,
      },
    })
    const tab = await open(themeInfoList)
    for (const { query, release } of held.toReversed())
      await release(rows({ fileurl: query.condition![0]!.value }))
    expect(tab.list!.rows.map(({ children }) => children)).toEqual([
      [{ fileurl: 'A' }],
      [],
      [{ fileurl: 'B' }],
    ])
  })
})

describe('the detail screen of a post', () => {
  const post = { id: 5, create_user: 'S2', is_no_upvote: '否' }

  it('offers a refused reply as a draft until the server accepts it', async () => {
    const offered: unknown[] = []
    const typed = ['字'.repeat(31), '还在吗', '还在吗', undefined]
    const outcomes = [refusal('不行'), stored]
    const { open, written } = fakeApp({
      replies: { askText: ({ value }) => (offered.push(value), typed.shift()) },
      answer: ({ data }) => (data ? outcomes.shift() : rows(post)),
    })
    const screen = await open(CircleDetailSecond, { id: 5 })
    const answer = () => screen.addrevertall({ id: 1 }, { id: 2, create_user: 'S3' })
    while (typed.length) await Promise.all([answer(), answer()])
    expect(offered).toEqual([undefined, '字'.repeat(31), '还在吗', undefined])
    const reply = {
      goods_id: 5,
      comment_content: '还在吗',
      is_anonymous: '否',
      reply_user: 'S3',
      reply_id: 1,
    }
    expect(written('srv_life_flea_market_goods_comment')).toEqual([reply, reply])
  })

  it('removes the like on the second tap, even if the read after the first tap got no response', async () => {
    const reads = [rows(post)]
    const { open, asked } = fakeApp({
      answer: {
        srv_life_circle_theme_info_read_select: () => reads.shift(),
        srv_life_circle_theme_upvote: stored,
      },
    })
    const screen = await open(CircleDetail, { id: 5 })
    await screen.likethis()
    await screen.likethis()
    expect(asked.flatMap(({ interfaceName }) => interfaceName ?? [])).toEqual(['add', 'delete'])
  })

  it('can be used while a comment is being sent, and sends it once after a double tap', async () => {
    const { open, held, written } = fakeApp({
      replies: { askText: () => '赞' },
      answer: {
        srv_life_circle_theme_info_read_select: rows(post),
        srv_life_circle_theme_info_list_select: rows(),
        srv_life_circle_theme_info: hold,
      },
    })
    const screen = await open(CircleDetail, { id: 5 })
    for (let tap = 0; tap < 2; tap++) void screen.addrevert()
    await settled()
    expect(screen).toMatchObject({ isSending: true, isLocked: false })
    await held[0]!.release(stored)
    expect([screen.isSending, written('srv_life_circle_theme_info').length]).toEqual([false, 1])
  })

  it("sends no like if likes are forbidden, and no reply to the user's own comment", async () => {
    const { open, asked, seen } = fakeApp({ answer: () => rows({ ...post, is_no_upvote: '是' }) })
    const screen = await open(CircleDetail, { id: 5 })
    await screen.likethis()
    await screen.addrevertall({ id: 1 }, { id: 1, create_user: 'T1' })
    expect([...seen, ...asked.filter(({ interfaceName }) => interfaceName)]).toEqual([])
  })

  it('empties its comments when a read finds none', async () => {
    const comments = [rows({ id: 6, theme_type: 'comment' }), rows()]
    const screen = await fakeApp({
      answer: {
        srv_life_circle_theme_info_read_select: rows(post),
        srv_life_circle_theme_info_list_select: () => comments.shift(),
      },
    }).open(CircleDetail, { id: 5 })
    expect(screen.commentList.value).toHaveLength(1)
    await screen.dishobj.refresh()
    expect(screen.commentList.value).toEqual([])
  })

  it.each([
    [rows(), true],
    [refusal('不行'), false],
    [undefined, false],
  ])('after the response %j, shows the post as deleted: %s', async (answer, isGone) => {
    const { dishobj } = await fakeApp({ answer: () => answer }).open(CircleDetail, { id: 5 })
    expect(dishobj.isKnown && !dishobj.value).toBe(isGone)
  })

  it('finds a stored comment after a lost response, and lets the user send one again that never arrived', async () => {
    const mine = { theme_type: 'comment', theme_content: '赞', create_user: 'T1' }
    const comments = [{ id: 6, ...mine }]
    const arrives = [false, true]
    const { open, written, seen } = fakeApp({
      replies: { askText: () => '赞' },
      answer: {
        srv_life_circle_theme_info_read_select: rows(post),
        srv_life_circle_theme_info_list_select: () => rows(...comments),
        srv_life_circle_theme_info: () => void (arrives.shift() && comments.push({ id: 7, ...mine })),
      },
    })
    const screen = await open(CircleDetail, { id: 5 })
    for (const length of [1, 2]) {
      await screen.addrevert()
      expect(screen.commentList.value).toHaveLength(length)
    }
    expect(seen).toEqual(['评论', '没有收到答复，请稍候再试', '评论'])
    expect(written('srv_life_circle_theme_info')).toHaveLength(2)
  })

  it('a comment that never arrived is not called stored because of an older one with the next text', async () => {
    const typed = ['新的', '赞']
    const comments = [{ id: 6, theme_type: 'comment', theme_content: '赞', create_user: 'T1' }]
    const { open, written, seen } = fakeApp({
      replies: { askText: () => typed.shift() },
      answer: {
        srv_life_circle_theme_info_read_select: rows(post),
        srv_life_circle_theme_info_list_select: () => rows(...comments),
        srv_life_circle_theme_info: () => (typed.length ? undefined : stored),
      },
    })
    const screen = await open(CircleDetail, { id: 5 })
    for (let tap = 0; tap < 2; tap++) await screen.addrevert()
    expect(seen).toEqual(['评论', '没有收到答复，请稍候再试', '评论'])
    expect(written('srv_life_circle_theme_info')).toHaveLength(2)
  })

  it('a second reply that never arrived is not called stored because of an equal one that the list lacks', async () => {
    const thread = { id: 6, theme_type: 'comment', create_user: 'S2' }
    const first = { id: 7, theme_type: 'reply', theme_content: '谢谢', create_user: 'T1', reply_id: 6 }
    const lists = [rows(thread), undefined, rows(thread, first)] // the read after the first reply gets no response
    const answers = [{ ...stored, ids: [{ id: 7 }] }]
    const { open, written, seen } = fakeApp({
      replies: { askText: () => '谢谢' },
      answer: {
        srv_life_circle_theme_info_read_select: rows(post),
        srv_life_circle_theme_info_list_select: () => lists.shift(),
        srv_life_circle_theme_info: () => answers.shift(),
      },
    })
    const screen = await open(CircleDetail, { id: 5 })
    for (const create_user of ['S2', 'S3']) {
      await screen.addrevertall({ id: 6 }, { id: 8, create_user })
      await settled()
    }
    expect(seen.filter((text) => !String(text).startsWith('回复'))).toEqual(['没有收到答复，请稍候再试'])
    expect(written('srv_life_circle_theme_info')).toHaveLength(2)
  })
})

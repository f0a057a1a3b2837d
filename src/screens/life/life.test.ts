import { describe, expect, it } from 'vitest'
import { fakeApp, hold, refusal, rows, settled } from '../../testing/fakeApp'
import { LifeHomePage } from './LifeHomePage'
import { LifeMenu } from './LifeMenu'
import { MyLifePage } from './MyLifePage'
import { setGoodsInfoList, type Shelf } from './shelves'

const ofTypes = (codes: string) => [...codes].map((type_code, id) => ({ type_code, id }))
const idsOn = (shelves: Shelf[]) =>
  shelves.map(({ type_code, goodsdata }) => type_code + goodsdata.map(({ id }) => id).join(''))

it.each([
  ['a', ['a0']],
  ['aaa', ['a01']],
  ['babbbb', ['a1', 'b0234']],
  ['xb', ['b1']],
])('goods of the types %s fill the shelves %j (a type and the indexes of its goods)', (goods, shelves) => {
  expect(idsOn(setGoodsInfoList(ofTypes('ab'), ofTypes(goods)))).toEqual(shelves)
})

describe('the life tab', () => {
  it('shows the cached goods and banners at the next start, even if no server answers', async () => {
    const online = fakeApp({
      answer: {
        srv_rear_mall_goods_type_select: rows(...ofTypes('ab')),
        srv_rear_mall_goods_info_select: rows(...ofTypes('bb')),
        srv_rear_mall_pictures_manage_select: rows({ file_url: 'F1' }),
        srv_qvfile_service_select: rows({ fileurl: '/a.png' }),
      },
    })
    await online.open(LifeHomePage)
    const tab = await fakeApp({ answer: {}, stored: online.kept }).open(LifeHomePage)
    expect(idsOn(tab.shelves.value!)).toEqual(['b01'])
    expect(tab).toMatchObject({
      shelves: { isStale: true },
      banners: { value: [{ fileurl: '/a.png' }] },
      merchantcode: 'online_supermarket',
    })
  })

  it('shows the old goods until new ones are read, also if that fails', async () => {
    const { open, held } = fakeApp({
      answer: {
        srv_rear_mall_goods_type_select: rows(...ofTypes('a')),
        srv_rear_mall_goods_info_select: hold,
      },
    })
    const tab = await open(LifeHomePage)
    await held[0]!.release(rows(...ofTypes('a')))
    tab.refreshLoaderIndex()
    await settled()
    expect(idsOn(tab.shelves.value!)).toEqual(['a0'])
    await held[1]!.release()
    expect([idsOn(tab.shelves.value!), tab.shelves.isStale]).toEqual([['a0'], true])
  })

  it('ignores the response to a refresh that was superseded by a newer one', async () => {
    const { open, held } = fakeApp({
      answer: {
        srv_rear_mall_goods_type_select: rows(...ofTypes('a')),
        srv_rear_mall_goods_info_select: hold,
      },
    })
    const tab = await open(LifeHomePage)
    tab.refreshLoaderIndex()
    await settled()
    await held[1]!.release(rows(...ofTypes('aa')))
    await held[0]!.release(rows(...ofTypes('a')))
    expect(idsOn(tab.shelves.value!)).toEqual(['a01'])
  })

  it('does not open the supermarket if the school has set no merchant', async () => {
    const { open, seen } = fakeApp()
    await (await open(LifeHomePage)).goodslistshow()
    expect(seen.at(-1)).toBe('无法获取商户编号，请联系管理员！')
  })
})

it.each([
  [rows(), ['closed', ['distributionApplyAdd', {}]]],
  [rows({ proc_state: '完成' }), ['closed', ['distributionManageList', {}]]],
  [rows({ proc_state: '拒绝' }), ['closed', ['ProcDetailPage', { proc_state: '拒绝' }]]],
  [refusal('无权限'), ['无权限', 'closed', ['distributionApplyAdd', {}]]],
  [undefined, []],
])('the menu entry "配送管理" after the response %j leads to %j', async (answer, expected) => {
  const { open, seen } = fakeApp({ answer: () => answer })
  await (await open(LifeMenu)).sendmanger()
  expect(seen).toEqual(expected)
})

it('"我的生活" shows the order counts of a student who has no student record', async () => {
  const { open, toasts } = fakeApp({
    answer: {
      userService_select: rows({ uid: 7, user_number: 'T1', user_type: 2 }),
      srv_stu_student_info_basic_one_select: rows(),
      srv_rear_mall_order_basic_home_select: ({ condition }) =>
        condition![0]!.value === 'T1' ? rows({ dfk: 2 }) : rows(),
    },
  })
  expect(await open(MyLifePage)).toMatchObject({ username: '', counts: { value: { dfk: 2 } } })
  expect(toasts).toEqual(['没有您的学生信息!'])
})

it('"我的生活" keeps the order counts if a later read finds none', async () => {
  const counts = [rows({ dfk: 2 }), rows()]
  const { open } = fakeApp({
    answer: {
      userService_select: rows({ uid: 7, user_number: 'T1' }),
      srv_rear_mall_order_basic_home_select: () => counts.shift(),
    },
  })
  const screen = await open(MyLifePage)
  await screen.counts.refresh()
  expect(screen.counts).toMatchObject({ value: { dfk: 2 }, isStale: false })
})

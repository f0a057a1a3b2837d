import { expect, it } from 'vitest'
import type { Query } from '../../backend/records'
import { fakeApp, rows } from '../../testing/fakeApp'
import { goodsHotInfo, goodsInfo, goodsInfoNottopList } from './goodsLists'
import { GoodsSearch } from './goodsSearch'

const lastFilter = (asked: Query[]) =>
  asked
    .findLast(({ serviceName }) => serviceName === 'srv_rear_mall_goods_info_select')!
    .condition!.map(({ colName, value }) => `${colName}=${value}`)
    .join(' ')

it("in a merchant's list, a category clears the search, and a search clears the category", async () => {
  const { open, asked } = fakeApp()
  const list = await open(goodsInfo, { merchant_code: 'M1', goods_name: '水' })
  await list.handdata({ type_code: 7, type_name: '文具' })
  expect(lastFilter(asked)).toBe('supply_state=上架 merchant_code=M1 type_code=7')

  list.change() // opens the panel with all categories, which would cover what is found
  const search = await open(GoodsSearch)
  search.goodsname = '笔'
  await search.detailshow()
  expect(lastFilter(asked)).toBe('supply_state=上架 merchant_code=M1 goods_name=笔')
  expect(list).toMatchObject({ filterStr: '笔', show: false })
})

it('the list of all goods ignores the name if there is a category, and always ignores the merchant', async () => {
  const { open, asked } = fakeApp()
  await open(goodsInfoNottopList, { type_code: '7', goods_name: '水', merchant_code: 'M1' })
  expect(lastFilter(asked)).toBe('supply_state=上架 type_code=7')
})

it('the list of hot goods looks for the category in type_path', async () => {
  const { open, asked } = fakeApp()
  await (await open(goodsHotInfo)).handdata({ type_code: 7 })
  expect(lastFilter(asked)).toBe('supply_state=上架 is_hot=是 type_path=-7-')
})

it('a retry also reads the missing categories and merchant, a later refresh only the goods', async () => {
  let isUp = false
  const { open, asked } = fakeApp({ answer: () => (isUp ? rows({ id: 1 }) : undefined) })
  const screen = await open(goodsInfo, { merchant_code: 'M1' })
  isUp = true
  await screen.load()
  expect(screen).toMatchObject({ categories: [{ id: 1 }], merchantinfo: [{ id: 1 }] })

  const before = asked.length
  await screen.load()
  expect(asked.slice(before)).toMatchObject([{ serviceName: 'srv_rear_mall_goods_info_select' }])
})

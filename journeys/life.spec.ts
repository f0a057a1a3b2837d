import { expect, test, type App } from './fixtures'

const themes = 'service=srv_life_circle_theme_info'

test('a post is published, liked, commented on, answered and deleted', async ({ app, school, page }) => {
  const post = app.cards('周末去爬山').last()
  await app.signIn('S2002')
  await app.tap('themeInfoList')
  await choose(app, 'newTheme')
  await app.fill({
    theme_name: '周末去爬山',
    circle_id: '软件技术1班',
    theme_content: '周六<img src=x onerror=reportError(1)>出发',
  })
  await app.addPictures('public/assets/img/goods.png')
  await expect(page.locator('[data-field="filters.file_url"] img[src*=download]')).toBeVisible()
  await app.tap('add')
  await app.hasLeft('themeInfoAdd')
  const presets = { is_anonymous: '否', is_no_upvote: '否', is_no_comment: '否', read_type: '全部可见' }
  expect(await school.hears(`commonAdd?${themes}`)).toMatchObject({
    data: [{ ...presets, theme_type: 'theme', circle_id: 2, file_url: expect.stringMatching(/^F/) }],
  })
  await expect(post.locator('.pictures img')).toHaveCount(1)
  await app.signOut()

  await app.signIn('S2001')
  await app.tap('themeInfoList')
  await app.tap('banji')
  await page.getByRole('heading', { name: '软件技术1班' }).click()
  await app.sees('人数：42 帖子：2')
  await post.locator('[data-action=likethis]').click()
  await expect(post.locator('[data-field=upvote_count]')).toHaveText('1')
  await post.getByRole('heading').click()
  await app.sees('暂无评论')
  await expect(app.control('deletethis')).toHaveCount(0)
  const reply = app.hold(/commonAdd/)
  await app.tap('addrevert')
  await say(app, '算我一个')
  await app.sees('正在提交')
  await (await reply).continue()
  await app.sees('算我一个')
  await app.signOut()

  await app.signIn('S2002')
  await app.tap('themeInfoList')
  await choose(app, 'myTheme')
  await app.isOn('myThemeInfoList')
  await post.getByRole('heading').click()
  await app.tap('addrevertall')
  await app.sees('回复(张三)')
  await say(app, '好的，校门口见')
  await app.sees('S2001：', '好的，校门口见')
  expect((await school.hears(`commonAdd?${themes}`)).data).toEqual([
    {
      ...presets,
      ...{ parent_id: 12, path: '/12/', circle_id: 2, is_leaf: '1', is_top: '否', display_order: '0' },
      ...{
        theme_type: 'reply',
        theme_name: '评论',
        theme_content: '好的，校门口见',
        reply_user: 'S2001',
        reply_id: 13,
      },
    },
  ])
  await app.tap('deletethis')
  await app.answer('确认')
  await app.sees('抱歉，此帖子已经删除！')
  await app.leave('CircleDetail')
  await expect(page.locator('[data-screen=myThemeInfoList] article')).toHaveCount(0)
})

test('the life tab shows popular goods, and a student offers a lamp for sale', async ({ app, page }) => {
  await app.signIn('S2002')
  await app.tap('LifeHomePage')
  await app.sees(/\d+人付款/)
  await app.tap('MyLifePage')
  await app.sees('李娜', '积分：10000')
  const unpaid = page.locator('[data-field=dfk] b')
  await expect(unpaid).toHaveText(/^[1-9]/)
  const before = Number(await unpaid.innerText())
  await unpaid.click()
  const cancel = page.locator('[data-action=caOrderTip]')
  await cancel.first().click()
  await app.answer('确定')
  await expect(cancel).toHaveCount(before - 1)
  await app.leave('orderBasicList')
  await expect(unpaid).toHaveText(String(before - 1))
  await app.leave('MyLifePage')

  await app.tap('themeInfoList')
  await app.tap('ershou')
  await choose(app, 'newGoods')
  await app.fill({
    condition_type: '九新',
    goods_name: '台灯',
    goods_type: '生活用品',
    applicant_phone: '138',
  })
  await app.tap('apply')
  await app.sees('请检查输入！', '物品价格(元)必须输入')
  await app.fill({ goods_price: '012' })
  await app.sees('物品价格(元)必须符合格式')
  await app.fill({ goods_price: '12.5' })
  await app.tap('apply')
  await app.hasLeft('goodsInfoAdd')
  await page.getByRole('heading', { name: '台灯', exact: true }).click()
  await app.sees('成色：九新', '￥12.5')

  // A refused text is still there when the user opens the dialog again.
  await app.tap('addrevert')
  await say(app, '长'.repeat(31))
  await app.sees('输入内容过长回复失败')
  await app.tap('addrevert')
  await expect(page.locator('ion-alert input')).toHaveValue('长'.repeat(31))
})

async function choose(app: App, entry: string) {
  await app.tap('popOverMenu')
  await app.tap(entry)
}

async function say(app: App, text: string) {
  await app.page.locator('ion-alert input').fill(text)
  await app.answer('回复')
  await expect(app.page.locator('ion-alert')).toHaveCount(0)
}

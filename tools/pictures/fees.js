// The pictures of the help on paying fees: tables of card limits, and sketches of the steps in WeChat.
import { colour, glyph, picture, rect } from './shapes.js'

const { air, grey, ink, mint, paper, slate, soft, teal, white } = colour

const text = (x, y, words, fill, size = 12) =>
  `<text x="${x}" y="${y}" font-size="${size}" font-family="sans-serif" text-anchor="middle" fill="${fill}">${words}</text>`

// Real limits change, so the banks are made up.
function limits(letter, ...cards) {
  const line = (index, fill, cells) =>
    (index % 2 ? '' : rect(0, 30 + index * 26, 300, 26, air, 4)) +
    cells.map((cell, column) => text(50 + column * 100, 47 + index * 26, cell, fill)).join('')
  return picture(
    300,
    112,
    text(150, 19, `银行${letter}（示例）`, ink, 13),
    line(0, slate, ['卡种', '单笔限额/元', '单日限额/元']),
    ...cards.map((amounts, index) => line(index + 1, ink, [['储蓄卡', '信用卡'][index], ...amounts])),
  )
}

// A phone with four lines, of which the one to tap stands out.
function step(title, sign, words, place) {
  const lines = [0, 1, 2, 3].map((index) => {
    const y = 44 + index * 36
    if (index !== place) return rect(10, y, 120, 30, white, 6) + rect(20, y + 12, 56, 6, soft, 3)
    return rect(10, y, 120, 30, mint, 6) + glyph(sign, 26, y + 15, 16, teal) + text(80, y + 19, words, ink)
  })
  return picture(
    140,
    200,
    rect(0, 0, 140, 200, grey, 14),
    rect(2, 2, 136, 196, paper, 12),
    text(70, 27, title, slate),
    ...lines,
  )
}

const wallet = step('我', 'wallet', '钱包', 0)

const guide = (folder, ...steps) =>
  Object.fromEntries(steps.map((drawn, index) => [`welcome/${folder}/0${index + 1}.png`, drawn]))

export const fees = {
  'welcome/wx_xiane/xiane_1.png': limits('甲', [10000, 50000], [20000, 50000]),
  'welcome/wx_xiane/xiane_2.png': limits('乙', [10000, 10000], [10000, 20000]),
  'welcome/wx_xiane/xiane_3.png': limits('丙', [20000, 20000], [30000, 30000]),
  'welcome/wx_xiane/xiane_4.png': limits('丁', [50000, 50000], [50000, 100000]),
  ...guide(
    'wecht-change',
    wallet,
    step('钱包', 'cash', '零钱', 1),
    step('零钱', 'add-circle', '充值', 2),
    step('零钱充值', 'keypad', '输入金额', 1),
  ),
  ...guide(
    'wecht-certificate',
    wallet,
    step('钱包', 'grid', '菜单', 0),
    step('菜单', 'settings', '支付管理', 1),
    step('支付管理', 'ribbon', '数字证书', 2),
    step('数字证书', 'download', '安装证书', 3),
    step('身份验证', 'id-card', '输入证件号', 1),
    step('数字证书', 'checkmark-circle', '启动成功', 1),
  ),
}

// The pictures of the welcome of new students: its steps, beds, and the charts of clothes sizes.
import { area, colour, glyph, picture, rect, shine } from './shapes.js'

const { air, amber, blue, coral, grey, ink, mist, sky, slate, soft, teal, violet, white } = colour

const step = (sign, fill) =>
  picture(40, 40, rect(0, 0, 40, 40, fill, 12), shine(0, 0, 40, 40, 12), glyph(sign, 20, 20, 22, white))

const bed = (frame, blanket) =>
  picture(
    48,
    48,
    rect(3, 11, 4, 28, frame, 2) + rect(41, 23, 4, 16, frame, 2) + rect(3, 29, 42, 5, frame, 2),
    rect(9, 20, 10, 7, blanket, 3.5),
    area('M21 17H35a7 7 0 0 1 7 7V27H21Z', blanket),
  )

const text = (x, y, words, fill) =>
  `<text x="${x}" y="${y}" font-size="11" font-family="sans-serif" text-anchor="middle" fill="${fill}">${words}</text>`

// A size is the wearer's height in centimetres; "胖" is cut wider.
function sizeChart(sizes) {
  const line = (index, fill, cells) =>
    (index % 2 ? '' : rect(110, 8 + index * 22, 216, 22, air, 4)) +
    cells.map((cell, column) => text(146 + column * 72, 23 + index * 22, cell, fill)).join('')
  const lines = sizes.map((size, index) => {
    const height = parseInt(size) || 195
    const chest = 88 + (height - 160) * 0.8 + (size.endsWith('胖') ? 10 : 0)
    return line(index + 1, ink, [size, `${height - 2}–${height + 2}`, chest])
  })
  const height = 44 + sizes.length * 22
  return picture(
    340,
    height,
    glyph('shirt', 58, height / 2 - 12, 72, teal),
    text(58, height / 2 + 44, '尺码参考（示例）', slate),
    line(0, slate, ['尺码', '身高/cm', '胸围/cm']),
    ...lines,
  )
}

export const welcome = {
  'welcome/perfect.png': step('id-card', blue),
  'welcome/channel.png': step('leaf', teal),
  'welcome/paycost.png': step('wallet', amber),
  'welcome/selectbed.png': step('bed', violet),
  'welcome/trip.png': step('train', coral),
  'welcome/select.png': bed(grey, soft),
  'welcome/selectedbed.png': bed(blue, sky),
  'welcome/tavro_chima.png': sizeChart('165# 170# 175# 180# 185# 190# 195#'.split(' ')),
  'welcome/dresk_chima.png': sizeChart('160# 165# 170# 175# 180# 185# 190# 特大号'.split(' ')),
  'welcome/pelmo_chima.png': sizeChart('160# 165# 170# 175# 175#胖 180# 185# 185#胖 190#'.split(' ')),
  'img/default_zhuanye.png': picture(120, 120, rect(0, 0, 120, 120, mist), glyph('school', 60, 54, 48, sky)),
}

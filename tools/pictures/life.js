// The pictures of the meters and of "我的生活".
import { colour, dot, glyph, line, picture, rect, tile } from './shapes.js'

const { blue, air, teal, coral, amber, violet, orange, ink, steel, soft, white } = colour

const round = (sign) => picture(48, 48, dot(24, 24, 22, air), glyph(sign, 24, 24, 24, blue))

// The manual's pictures: a piece of a screen, with a frame around what to look at.
const help = (...shapes) =>
  picture(320, 160, rect(0, 0, 320, 160, air, 12), rect(20, 14, 280, 132, white, 10), ...shapes)
const say = (text, x, y, fill = ink, size = 13) =>
  `<text x="${x}" y="${y}" fill="${fill}" font-size="${size}" font-family="Noto Sans CJK SC, sans-serif">${text}</text>`
const frame = (x, y, w, h) => line(`M${x} ${y}h${w}v${h}h${-w}Z`, coral, 2.5)
const entry = (y, sign, text) => glyph(sign, 48, y, 18, blue) + say(text, 68, y + 5)
const button = (text, x) => rect(40, 98, 240, 32, blue, 6) + say(text, x, 119, white) + frame(34, 92, 252, 44)

export const life = {
  'watermeter/water.png': tile('water', blue),
  'watermeter/hotwater.png': tile('flame', coral),
  'watermeter/elec.png': tile('flash', teal),

  'banner/meter_help_1.png': help(
    entry(40, 'wallet', '我的钱包'),
    entry(80, 'water', '智能水电'),
    entry(120, 'calendar', '校历'),
    frame(30, 62, 260, 36),
  ),
  'banner/meter_help_2.png': help(
    dot(74, 64, 38, coral) + dot(74, 64, 33, white) + say('28.60', 52, 70, coral, 17),
    say('热水卡编号：80002001', 130, 44) +
      say('宿舍号：1号楼301', 130, 68) +
      say('热水价格：0.04元/升', 130, 92),
    line('M20 112H300', soft, 1),
    say('查询', 54, 134, blue) + say('充值', 147, 134, blue) + say('状态面板', 227, 134, blue),
    frame(122, 25, 168, 77),
  ),
  'banner/meter_help_3.png': help(
    say('绑定状态：', 40, 44, steel) + say('失败', 254, 44),
    say('表地址：', 40, 74, steel) + say('20180301', 222, 74),
    button('重新绑定', 134),
  ),
  'banner/meter_help_4.png': help(
    line('M40 80H280', soft, 20) + rect(90, 26, 140, 108, steel, 16),
    rect(106, 40, 108, 36, ink, 6) + say('28.60', 134, 65, white, 20),
    rect(102, 92, 116, 26, white, 3) + say('表地址 20180301', 112, 110, ink, 12),
    frame(97, 87, 126, 36),
  ),
  'banner/meter_help_5.png': help(
    entry(38, 'wallet', '我的钱包'),
    say('￥200.00', 118, 76, ink, 22),
    button('充值', 147),
  ),

  'mylifeimg/life11.png': round('card'),
  'mylifeimg/life12.png': round('cube'),
  'mylifeimg/life13.png': round('bicycle'),
  'mylifeimg/life14.png': round('storefront'),
  'mylifeimg/life15.png': round('refresh-circle'),
  'mylifeimg/life21.png': tile('wallet', blue),
  'mylifeimg/life22.png': tile('gift', coral),
  'mylifeimg/life23.png': tile('star', amber),
  'mylifeimg/life24.png': tile('cube', orange),
  'mylifeimg/life31.png': tile('location', violet),
}

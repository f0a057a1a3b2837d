// Every picture of the app: its name under public/assets, its size on the screen and how it is drawn.
import {
  area,
  at,
  cloud,
  colour,
  dot,
  faint,
  gate,
  glyph,
  house,
  line,
  picture,
  rect,
  tile,
  tree,
  turned,
  word,
} from './shapes.js'
import { welcome } from './welcome.js'
import { life } from './life.js'
import { fees } from './fees.js'

const {
  blue,
  deep,
  sky,
  haze,
  mist,
  air,
  teal,
  mint,
  sun,
  coral,
  violet,
  amber,
  orange,
  ink,
  night,
  slate,
  steel,
  grey,
  soft,
  paper,
  white,
} = colour

// The icons of the menu. Related areas of campus life share a colour.
const menu = {
  more: tile('grid', grey),
  approvals: tile('checkmark-circle', blue),
  notices: tile('megaphone', blue),
  calendar: tile('calendar', blue),
  office: tile('briefcase', blue),
  documents: tile('document-text', blue),
  staff: tile('people', blue),
  requests: tile('clipboard', blue),
  teaching: tile('book', violet),
  students: tile('school', violet),
  welcome: tile('happy', violet),
  piano: tile('musical-notes', violet),
  publicity: tile('newspaper', violet),
  advice: tile('chatbubble-ellipses', violet),
  repairs: tile('construct', teal),
  meters: tile('water', teal),
  meetings: tile('easel', teal),
  rooms: tile('business', teal),
  fleet: tile('bus', teal),
  visits: tile('walk', teal),
  gate: tile('qr-code', teal),
  wallet: tile('wallet', amber),
  card: tile('card', amber),
  fees: tile('receipt', amber),
  finance: tile('bar-chart', amber),
  salary: tile('cash', amber),
  shop: tile('bag-handle', coral),
  orders: tile('cube', coral),
  delivery: tile('bicycle', coral),
  canteen: tile('restaurant', coral),
  meals: tile('fast-food', coral),
  stalls: tile('storefront', coral),
  life: tile('heart', coral),
}

// The emergency services: police, fire brigade and ambulance.
const duty = (sign, fill) => picture(80, 80, dot(40, 40, 36, fill), glyph(sign, 40, 40, 40, white))

// File types: a coloured sheet with a folded corner.

const sheet = (fill, sign) =>
  picture(
    80,
    80,
    area('M20 6H49L68 25V66a8 8 0 0 1-8 8H20a8 8 0 0 1-8-8V14a8 8 0 0 1 8-8Z', fill),
    faint(0.45, area('M49 6 68 25H55a6 6 0 0 1-6-6Z', white)),
    sign,
  )
const lettered = (text, fill) => sheet(fill, word(text, 40, 50, 14, white))

const upload = {
  docx: lettered('DOC', blue),
  xlsx: lettered('XLS', teal),
  pptx: lettered('PPT', orange),
  pdf: lettered('PDF', '#ee5a52'),
  txt: lettered('TXT', steel),
  gif: lettered('GIF', violet),
  mp3: lettered('MP3', '#e0609a'),
  apk: lettered('APK', '#57b560'),
  rar: lettered('ZIP', '#d9a02c'),
  video: sheet(
    violet,
    area('M32 38.5v21a3 3 0 0 0 4.6 2.5l16-10.5a3 3 0 0 0 0-5l-16-10.5a3 3 0 0 0-4.6 2.5Z', white),
  ),
  file: sheet(grey, line('M25 42H55M25 51H55M25 60H43', white, 4)),
  'add-file': picture(
    80,
    80,
    rect(1, 1, 78, 78, paper, 12),
    `<rect x="2" y="2" width="76" height="76" rx="11" fill="none" stroke="${grey}" stroke-width="1.5" stroke-dasharray="5 4"/>`,
    line('M40 28V52M28 40H52', steel, 4),
  ),
}

// The default portrait, for users without one.

const bust = (ground, person) => rect(0, 0, 100, 100, ground) + person
const nobody = bust(mist, dot(50, 40, 18, white) + area('M14 106a36 36 0 0 1 72 0Z', white))
const portrait = (drawing, size) => picture(size, size, at(0, 0, drawing, size / 100))

// Placeholders for pictures that are missing, loading or failed.

const stand = (size, ...shapes) => picture(size, size, rect(0, 0, size, size, paper), ...shapes)
const landscape = (x, y) =>
  at(
    x,
    y,
    rect(-34, -26, 68, 52, soft, 9) +
      dot(-15, -9, 6, white) +
      area(
        'M-34 17V14l15-13a4 4 0 0 1 5 0l9 8L9-6a4 4 0 0 1 6 0l19 17v6a9 9 0 0 1-9 9H-25a9 9 0 0 1-9-9Z',
        grey,
      ),
  )
const shoppingBag =
  line('M85 78V68a15 15 0 0 1 30 0V78', sky, 6) +
  area('M66 78H134a5 5 0 0 1 5 4.5l5 52a10 10 0 0 1-10 11H66a10 10 0 0 1-10-11l5-52a5 5 0 0 1 5-4.5Z', blue) +
  line('M85 96a15 15 0 0 0 30 0', white, 5)
const newspaper =
  rect(36, 20, 48, 50, white, 6) +
  rect(42, 27, 16, 15, sky, 3) +
  line('M64 29H77M64 39H77M44 51H77M44 60H68', soft, 4)

const lostCloud =
  dot(75, 75, 58, air) +
  cloud(32, 42, 84, sky) +
  dot(66, 62, 3, ink) +
  dot(84, 62, 3, ink) +
  line('M69 72a7 7 0 0 1 12 0', ink, 3) +
  line('M75 90V96M62 106H54M88 106H96', grey, 4) +
  dot(75, 106, 8, coral) +
  line('M72 103 78 109M78 103 72 109', white, 2.6)

// Scenes of the campus.

const hills = (width, ground, far, near) =>
  area(
    `M0 ${ground - 18}C${width * 0.2} ${ground - 52} ${width * 0.36} ${ground - 40} ${width * 0.52} ${ground - 22}S${width * 0.85} ${ground - 50} ${width} ${ground - 26}V400H0Z`,
    far,
  ) +
  area(
    `M0 ${ground}C${width * 0.3} ${ground - 16} ${width * 0.6} ${ground + 8} ${width} ${ground - 8}V400H0Z`,
    near,
  )

const library = (x, ground, wall, glass, roof) =>
  area(`M${x - 62} ${ground - 62}L${x} ${ground - 94} ${x + 62} ${ground - 62}Z`, roof) +
  rect(x - 56, ground - 62, 112, 62, wall, 2) +
  [-42, -21, 0, 21, 42].map((step) => rect(x + step - 5, ground - 52, 10, 44, glass, 5)).join('') +
  rect(x - 66, ground - 8, 132, 8, roof, 2)

const clockTower = (x, ground, wall, roof, face) =>
  area(`M${x - 19} ${ground - 96}L${x} ${ground - 128} ${x + 19} ${ground - 96}Z`, roof) +
  rect(x - 15, ground - 96, 30, 96, wall, 2) +
  dot(x, ground - 78, 9, face) +
  line(`M${x} ${ground - 83}V${ground - 78}H${x + 4}`, ink, 1.8)

const workshop = (x, ground, wall, roof, glass) =>
  [0, 40, 80]
    .map((step) => area(`M${x + step} ${ground - 50}V${ground - 78}L${x + step + 40} ${ground - 50}Z`, roof))
    .join('') +
  rect(x, ground - 51, 120, 51, wall, 2) +
  [12, 47, 82].map((step) => rect(x + step, ground - 38, 26, 16, glass, 3)).join('')

const banner = (heaven, ...shapes) => picture(390, 180, rect(0, 0, 390, 180, heaven), ...shapes)

const campusCard = turned(
  -7,
  195,
  100,
  rect(106, 46, 178, 110, deep, 14) +
    rect(106, 42, 178, 110, blue, 14) +
    faint(0.16, area('M212 42H270a14 14 0 0 1 14 14V116A74 74 0 0 1 212 42Z', white)) +
    rect(122, 62, 40, 48, white, 7) +
    dot(142, 80, 9, sky) +
    area('M127 110a15 15 0 0 1 30 0Z', sky) +
    line('M178 72H232M178 88H214', white, 7) +
    faint(0.6, line('M124 132H190', white, 6)) +
    at(240, 104, gate(white, sun), 0.36),
)

const hangingSign = (fill, sign) =>
  picture(
    96,
    96,
    dot(48, 14, 4, fill),
    line('M48 14 24 38M48 14 72 38', fill, 3),
    rect(8, 36, 80, 46, fill, 12),
    rect(12, 40, 72, 38, white, 9),
    sign,
  )

const ticket = (fill) =>
  picture(
    110,
    90,
    area(
      'M10 0H102a8 8 0 0 1 8 8V82a8 8 0 0 1-8 8H10A10 10 0 0 1 0 80V57a12 12 0 0 0 0-24V10A10 10 0 0 1 10 0Z',
      fill,
    ),
    faint(0.16, area('M62 0H102a8 8 0 0 1 8 8V58A56 56 0 0 1 62 0Z', white)),
    faint(0.7, `<path d="M101 10V82" stroke="${white}" stroke-width="2" stroke-dasharray="4 5"/>`),
  )

const emblem = (fill, sign) =>
  picture(
    48,
    48,
    area('M24 1 44 7V24C44 36 35 43 24 47 13 43 4 36 4 24V7Z', white),
    area('M24 4 41 9V24C41 34.5 33.5 40.5 24 44 14.5 40.5 7 34.5 7 24V9Z', fill),
    sign,
  )

// A white circle behind the blue icon, because the button appears on white and on blue headers.
const roundButton = (...sign) => picture(32, 32, dot(16, 16, 16, white), ...sign)

export const pictures = {
  'icon/favicon.png': picture(96, 96, rect(0, 0, 96, 96, blue, 24), at(8, 6.5, gate(white, sun), 0.8)),
  'img/icon-logo.png': picture(140, 140, rect(4, 4, 132, 132, blue, 36), at(11, 10, gate(white, sun), 1.18)),
  'img/logo.png': picture(140, 140, rect(4, 4, 132, 132, white, 36), at(11, 10, gate(blue, sun), 1.18)),

  'img/login_top.png': picture(
    390,
    240,
    '<clipPath id="band"><path d="M0 0H390V206C300 246 90 246 0 206Z"/></clipPath><g clip-path="url(#band)">',
    rect(0, 0, 390, 240, blue),
    faint(0.1, dot(195, 112, 150, white) + dot(195, 112, 108, white)),
    faint(0.35, cloud(26, 40, 62, white) + cloud(310, 66, 50, white) + cloud(272, 20, 34, white)),
    house(12, 208, 62, 64, { wall: sky, glass: blue }),
    clockTower(96, 214, sky, mist, white),
    at(332, 222, library(0, 0, sky, blue, mist), 0.8),
    area('M0 200C80 186 130 226 195 226S310 190 390 200V240H0Z', deep),
    tree(6, 208, 38, teal, night) + tree(122, 216, 30, mint, night),
    tree(268, 216, 30, mint, night) + tree(384, 206, 38, teal, night),
    '</g>',
  ),
  'img/login_bottom.png': picture(
    390,
    180,
    cloud(50, 26, 50, air) + cloud(290, 8, 64, air),
    house(32, 130, 70, 70, { wall: mist, glass: white }),
    library(196, 138, mist, white, haze),
    house(296, 134, 60, 84, { wall: mist, glass: white, columns: 3 }),
    tree(116, 140, 44, mint) + tree(280, 152, 56, mint) + tree(18, 140, 38, mint),
    area('M0 120C110 112 270 140 390 120V180H0Z', air),
  ),
  'img/mine_top.png': picture(
    390,
    200,
    rect(0, 0, 390, 200, blue),
    faint(0.08, dot(330, 0, 130, white) + dot(330, 0, 84, white)),
    faint(0.25, hills(390, 186, sky, sky)),
  ),
  'img/qr_frame.png': picture(
    260,
    260,
    line(
      'M4 44V20A16 16 0 0 1 20 4H44M216 4H240A16 16 0 0 1 256 20V44M256 216V240A16 16 0 0 1 240 256H216M44 256H20A16 16 0 0 1 4 240V216',
      blue,
      6,
    ),
  ),

  'banner/pelmo.png': emblem(blue, at(7.5, 5.5, gate(white, sun), 0.33)),
  'banner/tavro.png': emblem(teal, glyph('book', 24, 23, 23, white)),
  'banner/dresk.png': emblem(orange, glyph('cog', 24, 23, 25, white)),
  'banner/default_logo.png': emblem(slate, glyph('school', 24, 23, 25, white)),
  'banner/banner_pelmo.png': banner(
    mist,
    dot(318, 46, 20, sun),
    cloud(40, 26, 70, white) + cloud(222, 20, 48, white),
    hills(390, 150, haze, mint),
    house(28, 146, 76, 66, { wall: sky, glass: white }),
    house(290, 146, 76, 66, { wall: sky, glass: white }),
    library(195, 150, white, sky, blue),
    tree(118, 152, 40, teal) + tree(274, 152, 40, teal) + tree(14, 154, 30, teal) + tree(378, 154, 34, teal),
  ),
  'banner/banner_tavro.jpg': banner(
    '#d8f3ef',
    dot(74, 48, 20, sun),
    cloud(130, 30, 60, white) + cloud(318, 24, 52, white),
    hills(390, 146, mint, teal),
    house(150, 142, 92, 52, { wall: white, glass: mint, columns: 5, rows: 2 }),
    clockTower(262, 144, white, deep, mist),
    tree(136, 146, 36, '#0c8f83') + tree(296, 146, 44, '#0c8f83') + tree(320, 148, 30, '#0c8f83'),
    area('M0 158C100 148 290 166 390 154V180H0Z', sky),
    line('M60 168H96M180 172H230M300 167H330', white, 3),
  ),
  'banner/banner_dresk.png': banner(
    '#ffeeda',
    dot(322, 50, 22, '#ffcf70'),
    cloud(34, 30, 64, white) + cloud(230, 22, 46, white),
    hills(390, 150, '#ffdcb0', '#ffc98a'),
    workshop(62, 148, white, orange, '#ffdcb0'),
    house(206, 148, 84, 84, { wall: slate, glass: '#ffe3b8' }),
    tree(48, 152, 36, teal) + tree(194, 152, 32, teal) + tree(306, 152, 44, teal) + tree(330, 152, 30, teal),
  ),
  'banner/default_banner.png': banner(
    air,
    cloud(40, 30, 64, white) + cloud(280, 24, 70, white),
    hills(390, 152, mist, haze),
    at(145, 66, gate(blue, sun), 1),
    tree(110, 152, 44, teal) + tree(86, 154, 30, mint) + tree(282, 152, 44, teal) + tree(308, 154, 30, mint),
  ),

  'icon/sys_catchhtip.png': picture(150, 150, lostCloud),
  'img/default_bg.png': stand(150, at(43, 40, gate(soft, grey), 0.64)),
  'img/default_maj.png': stand(150, landscape(75, 75)),
  'img/timetabledetail/jiaoshi.png': picture(24, 24, glyph('location', 12, 12, 24, blue)),
  'img/timetabledetail/zhoushu.png': picture(24, 24, glyph('calendar', 12, 12, 24, teal)),
  'img/timetabledetail/jieshu.png': picture(24, 24, glyph('time', 12, 12, 24, amber)),
  'img/timetabledetail/laoshi.png': picture(24, 24, glyph('person', 12, 12, 24, violet)),
  'img/timetabledetail/ketangtongxue.png': picture(24, 24, glyph('people', 12, 12, 24, coral)),
  'img/timetabledetail/book.jpg': picture(80, 80, rect(0, 0, 80, 80, mist), glyph('book', 40, 40, 40, blue)),
  'dishimg/dish.png': picture(200, 200, rect(0, 0, 200, 200, air), glyph('restaurant', 100, 100, 80, sky)),
  'img/caiyao.png': picture(100, 100, rect(0, 0, 100, 100, air), glyph('restaurant', 50, 50, 44, sky)),
  'img/goods.png': picture(200, 200, rect(0, 0, 200, 200, air), shoppingBag),
  'img/news_icon.png': picture(120, 90, rect(0, 0, 120, 90, mist), newspaper),
  'img/speakers/news_icon.png': picture(
    100,
    100,
    rect(0, 0, 100, 100, mist),
    at(0, 0, library(100, 144, white, sky, blue), 0.5),
  ),
  'img/user.png': portrait(nobody, 100),
  'img/userphoto4.jpg': portrait(nobody, 150),

  'icon/scale.png': roundButton(glyph('scan', 16, 16, 20, blue), line('M11 16H21', blue, 1.8)),
  'icon/baodaoerweima.png': roundButton(glyph('qr-code', 16, 16, 17, blue)),
  'img/procright.png': picture(24, 24, line('M5 12.5 10 17.5 19 7.5', '#4cd964', 3)),
  'img/icon_office.png': tile('compass', blue),
  'tabimg/help_110.png': duty('shield-checkmark', blue),
  'tabimg/help_119.png': duty('flame', coral),
  'tabimg/help_120.png': duty('medkit', teal),
  'img/icon_advance.png': picture(
    56,
    56,
    rect(0, 0, 56, 56, mist),
    rect(18, 9, 20, 20, white, 3) + line('M23 15H33M23 20H29', sky, 2),
    rect(13, 26, 30, 20, blue, 4) + rect(10, 24, 36, 7, deep, 3.5),
    dot(22, 38, 1.9, white) + dot(28, 38, 1.9, white) + dot(34, 38, 1.9, white),
  ),

  'img/default_ic_binding.png': picture(
    390,
    200,
    dot(195, 100, 92, air),
    campusCard,
    dot(286, 146, 19, white),
    dot(286, 146, 16, teal),
    line('M279 146.5 284 151.5 293 141.5', white, 3.6),
  ),
  'img/pay_wechat.png': picture(
    36,
    36,
    rect(0, 0, 36, 36, '#2dbd6e', 10),
    area(
      'M18 8c6.6 0 11 4 11 9s-4.4 9-11 9c-1.3 0-2.5-.2-3.6-.5L9.5 28l1.2-4.2C8.4 22.2 7 19.8 7 17c0-5 4.4-9 11-9Z',
      white,
    ),
    line('M13.5 17 17 20.2 22.8 14', '#2dbd6e', 2.4),
  ),

  'lifehome/closingtime.png': hangingSign(slate, glyph('moon', 48, 59, 28, slate)),
  'lifehome/resttime.png': hangingSign(coral, glyph('cafe', 48, 59, 28, coral)),
  'rear/mall/car.png': picture(64, 64, rect(0, 0, 64, 64, air), glyph('car', 32, 32, 36, sky)),
  'rear/mall/coupon-bk.png': ticket('#f4574d'),
  'rear/mall/coupon-bk-timeout.png': ticket('#b4bccb'),
  'rear/mall/coupon.png': picture(
    44,
    44,
    area('M0 0H36a8 8 0 0 1 8 8V44Z', coral),
    glyph('sparkles', 31, 13, 16, white),
  ),
  'rear/mall/diamond.png': picture(
    20,
    20,
    area('M5.5 3H14.5L19 8 10 18 1 8Z', sky),
    area('M6.5 8H13.5L10 18Z', blue),
    area('M5.5 3 6.5 8H1ZM14.5 3 19 8H13.5Z', haze),
  ),

  ...life,
  ...named('tabimg', menu),
  ...named('upload', upload),
  ...welcome,
  ...fees,
}

// The loading animation: three dots, 24 frames.
export const loading = {
  name: 'icon/sys_loading.gif',
  steps: 24,
  draw(step) {
    const dots = [blue, sky, teal].map((fill, i) => {
      const lift = Math.max(0, Math.sin(((step / 24) * 2 - i * 0.3) * Math.PI))
      return dot(51 + i * 24, 88 - lift * 14, 8, fill)
    })
    return picture(150, 150, ...dots)
  },
}

function named(folder, drawings) {
  return Object.fromEntries(
    Object.entries(drawings).map(([name, drawing]) => [`${folder}/${name}.png`, drawing]),
  )
}

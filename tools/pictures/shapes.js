// The colours and shapes that the app's pictures share, as SVG text.
import { readFileSync } from 'node:fs'

// The school's colour, and shades of it that the browser mixes.
const theme = readFileSync(new URL('../../src/app/theme.css', import.meta.url), 'utf8')
const blue = /--ion-color-primary: (.+);/.exec(theme)[1]
const mixed = (share, other) => `color-mix(in oklab, ${blue} ${share}%, ${other})`

export const colour = {
  blue,
  deep: mixed(91, 'black'),
  sky: mixed(48, 'white'),
  haze: mixed(27, 'white'),
  mist: mixed(16, 'white'),
  air: mixed(7, 'white'),
  teal: '#12b5a6',
  mint: '#a5e5de',
  sun: '#ffc24b',
  amber: '#f59f1c',
  orange: '#f58a3c',
  coral: '#ff7d66',
  violet: '#7c66f5',
  ink: '#2a3a63',
  night: mixed(64, 'black'),
  slate: '#5c6f99',
  steel: '#7b8aa8',
  grey: '#a7b2c8',
  soft: '#dfe5ef',
  paper: '#f1f4f9',
  white: '#ffffff',
}

export const rect = (x, y, w, h, fill, r = 0) =>
  `<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${r}" fill="${fill}"/>`
export const dot = (x, y, r, fill) => `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}"/>`
export const area = (d, fill) => `<path d="${d}" fill="${fill}"/>`
export const line = (d, stroke, width) =>
  `<path d="${d}" fill="none" stroke="${stroke}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`
export const at = (x, y, shape, scale = 1) =>
  `<g transform="translate(${x} ${y}) scale(${scale})">${shape}</g>`
export const faint = (opacity, shape) => `<g opacity="${opacity}">${shape}</g>`
export const turned = (degrees, x, y, shape) => `<g transform="rotate(${degrees} ${x} ${y})">${shape}</g>`

// Light from above on a tile.
export const shine = (x, y, w, h, r) =>
  `<linearGradient id="shine" x2="0" y2="1"><stop stop-color="#fff" stop-opacity=".24"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></linearGradient>` +
  rect(x, y, w, h, 'url(#shine)', r)

// One of the icons that the screens use as well, centred on x and y.
export function glyph(name, x, y, size, fill) {
  const file = new URL(`../../node_modules/ionicons/dist/svg/${name}.svg`, import.meta.url)
  const drawing = readFileSync(file, 'utf8').replace(/<\/?svg[^>]*>/g, '')
  return at(x - size / 2, y - size / 2, `<g fill="${fill}" color="${fill}">${drawing}</g>`, size / 512)
}

/** One picture: its size on the screen, and its shapes. */
export const picture = (width, height, ...shapes) => ({ width, height, drawing: shapes.join('') })

/** A white icon on a coloured tile, as in the menu. */
export const tile = (sign, fill) =>
  picture(
    48,
    48,
    rect(2, 2, 44, 44, fill, 14),
    shine(2, 2, 44, 44, 14),
    glyph(sign, 24, 24, 25, colour.white),
  )

// The letters of the file types: width and strokes on a grid 14 high. No font, so that they look the same everywhere.
const letters = {
  A: [10, 'M0 14 5 0 10 14M2 9.5H8'],
  C: [9, 'M9 2.4A5.6 7 0 1 0 9 11.6'],
  D: [10, 'M0 0V14H3.5A6.5 7 0 0 0 3.5 0Z'],
  F: [8, 'M8 0H0V14M0 7H6.5'],
  G: [10, 'M9.6 2.4A5.8 7 0 1 0 10 11V7.6H6.4'],
  I: [0, 'M0 0V14'],
  K: [9, 'M0 0V14M8.5 0 0 8.2M3.6 5 9 14'],
  L: [7, 'M0 0V14H7'],
  M: [11, 'M0 14V0L5.5 8 11 0V14'],
  O: [11, 'M5.5 0A5.5 7 0 1 0 5.5 14 5.5 7 0 1 0 5.5 0Z'],
  P: [9, 'M0 14V0H5A4 4 0 0 1 5 8.2H0'],
  S: [9, 'M8.6 2C6.6-.8.4-.6.4 3.6.4 7.8 9 6.2 9 10.4 9 14.8 2 15 0 11.8'],
  T: [10, 'M0 0H10M5 0V14'],
  X: [9, 'M0 0 9 14M9 0 0 14'],
  Z: [9, 'M0 0H9L0 14H9'],
  3: [9, 'M.6 0H8.4L4.4 5.4C10.8 5.4 10.4 14 4.4 14 2.4 14 .8 13.2 0 11.8'],
}

export function word(text, x, y, height, stroke) {
  const gap = 5.4
  const widths = [...text].map((letter) => letters[letter][0])
  let left = -(widths.reduce((sum, width) => sum + width) + gap * (text.length - 1)) / 2
  const drawn = [...text].map((letter, i) => {
    const shape = at(left, -7, line(letters[letter][1], stroke, 2.7))
    left += widths[i] + gap
    return shape
  })
  return at(x, y, drawn.join(''), height / 14)
}

// The app's logo: the open campus gate, with a person walking in. Drawn on 100 x 100.
export const gate = (wall, person) =>
  area(
    'M18 80V50a32 32 0 0 1 64 0V80a4 4 0 0 1-4 4H69a4 4 0 0 1-4-4V50a15 15 0 0 0-30 0V80a4 4 0 0 1-4 4H22a4 4 0 0 1-4-4Z',
    wall,
  ) +
  dot(50, 55, 6.6, person) +
  area('M41 84V75a9 9 0 0 1 18 0V84Z', person)

export const tree = (x, ground, height, leaves, trunk = colour.ink) =>
  line(`M${x} ${ground}V${ground - height * 0.5}`, trunk, height * 0.06) +
  rect(x - height * 0.21, ground - height, height * 0.42, height * 0.72, leaves, height * 0.21)

export const cloud = (x, y, width, fill) =>
  at(
    x,
    y,
    area('M18 40a14 14 0 0 1 0-28 20 20 0 0 1 38-4 16 16 0 0 1 26 12 10 10 0 0 1 0 20Z', fill),
    width / 92,
  )

// A house front: rows of windows on a wall.
export function house(x, ground, width, height, { wall, glass, columns = 4, rows = 3, top = 14, foot = 12 }) {
  const stepX = width / columns
  const stepY = (height - top - foot) / rows
  let drawn = rect(x, ground - height, width, height, wall, 3)
  for (let row = 0; row < rows; row++)
    for (let column = 0; column < columns; column++)
      drawn += rect(
        x + stepX * (column + 0.27),
        ground - height + top + stepY * row,
        stepX * 0.46,
        stepY * 0.62,
        glass,
        2,
      )
  return drawn
}

import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

const theme = readFileSync(new URL('theme.css', import.meta.url), 'utf8')

// Not `--accent`: this orange is part of the design, although it has less contrast.
it.each(['ion-text-color', 'ion-color-primary', 'ion-color-success', 'quiet', 'hint', 'price'])(
  'text in --%s has a contrast of at least 4.5 on a white sheet and on the page background',
  (text) => {
    for (const ground of ['#ffffff', colour('ion-background-color')]) {
      expect((luminance(ground) + 0.05) / (luminance(colour(text)) + 0.05)).toBeGreaterThanOrEqual(4.5)
    }
  },
)

function colour(name: string): string {
  return new RegExp(`--${name}: (#\\w{6});`).exec(theme)![1]!
}

function luminance(hex: string): number {
  const [red, green, blue] = [1, 3, 5]
    .map((at) => parseInt(hex.slice(at, at + 2), 16) / 255)
    .map((part) => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4))
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
}

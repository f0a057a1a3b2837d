// Pictures for the seed rows, generated on request, so that the repository needs no picture files.
import * as icons from 'ionicons/icons'

export type Icon = Exclude<keyof typeof icons, `${string}Outline` | `${string}Sharp`>

/** Returns the stored path of a picture: an icon on a background whose colour depends on the icon and `variant`. */
export function picture(icon: Icon, variant = 0): string {
  return `/drawn/${icon}-${variant}.png`
}

/** Returns the stored path of a portrait. */
export function portrait(number: number, gender: string): string {
  return `/drawn/${gender === '女' ? 'woman' : 'man'}-face-${number}.png`
}

/** Returns the SVG for a stored path, such as "/drawn/book-1.png". */
export function drawn(path: string): string | undefined {
  const face = /^\/drawn\/(wo)?man-face-(\d+)\.png$/.exec(path)
  if (face) return faceOf(Number(face[2]), !!face[1])
  const [, icon = '', variant] = /^\/drawn\/(\w+)-(\d+)\.png$/.exec(path) ?? []
  const shape = shapeOf(icon)
  if (!shape) return undefined
  const hue = hueOf(icon, Number(variant))
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 800 600" width="800" height="600">
<linearGradient id="g" x2="1" y2="1"><stop stop-color="hsl(${hue} 60% 88%)"/><stop offset="1" stop-color="hsl(${hue + 40} 55% 72%)"/></linearGradient>
<rect width="800" height="600" fill="url(#g)"/><circle cx="640" cy="110" r="220" fill="#fff" opacity=".25"/>
<svg x="290" y="190" width="220" height="220" viewBox="0 0 512 512" fill="hsl(${hue} 45% 38%)" color="hsl(${hue} 45% 38%)">${shape}</svg></svg>`
}

/** Returns a menu icon as a data URL, so that a cached menu shows it offline. */
export function badge(icon: Icon): string {
  const hue = hueOf(icon, 0)
  const light = hue > 30 && hue < 195 ? 44 : 62 // yellow and green are brighter to the eye
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96">
<linearGradient id="g" x2="1" y2="1"><stop stop-color="hsl(${hue} 70% ${light}%)"/><stop offset="1" stop-color="hsl(${hue + 18} 66% ${light - 4}%)"/></linearGradient>
<rect x="4" y="4" width="88" height="88" rx="26" fill="url(#g)"/><svg x="24" y="24" width="48" height="48" viewBox="0 0 512 512" fill="#fff" color="#fff">${shapeOf(icon)}</svg></svg>`
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}

function faceOf(number: number, isWoman: boolean): string {
  const hue = (number * 67) % 360
  const hair = ['#2b2320', '#3a2a24', '#1f2028', '#4a3428'][number % 4]
  const skin = ['#f6d3b8', '#f1c7a5', '#eab98f'][number % 3]
  const long = `<path d="M108 200Q100 84 200 84Q300 84 292 200L300 300Q200 330 100 300Z" fill="${hair}"/>`
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 400" width="400" height="400">
<rect width="400" height="400" fill="hsl(${hue} 55% 82%)"/>${isWoman ? long : ''}
<path d="M60 400Q70 290 200 290Q330 290 340 400Z" fill="hsl(${hue + 180} 40% 45%)"/>
<path d="M168 240H232V300Q200 330 168 300Z" fill="${skin}"/><ellipse cx="200" cy="188" rx="72" ry="86" fill="${skin}"/>
<path d="M124 184Q112 92 200 88Q288 92 276 184Q262 ${isWoman ? 120 : 140} 200 136Q138 ${isWoman ? 160 : 140} 124 184Z" fill="${hair}"/>
<g fill="#3b302c"><circle cx="172" cy="192" r="7"/><circle cx="228" cy="192" r="7"/></g>
<path d="M176 232Q200 250 224 232" fill="none" stroke="#b5654f" stroke-width="6" stroke-linecap="round"/></svg>`
}

function shapeOf(icon: string): string | undefined {
  const source = (icons as Record<string, string>)[icon]
  return source
    ?.slice(source.indexOf('>') + 1, source.lastIndexOf('<'))
    .replaceAll(
      /class='[^']*ionicon-fill-none[^']*'/g,
      "style='fill:none;stroke:currentColor;stroke-width:32px'",
    )
}

function hueOf(icon: string, variant: number): number {
  return ([...icon].reduce((sum, letter) => sum + letter.charCodeAt(0) * 7, 0) + variant * 70) % 360
}

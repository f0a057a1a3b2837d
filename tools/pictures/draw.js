// Draws the app's pictures into public/assets, and its phone icons into native/projects, at twice their displayed size:
//   node tools/pictures/draw.js [part of a name]
// Needs pngquant and ImageMagick (Debian: apt install pngquant imagemagick).
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from '@playwright/test'
import { findChromium } from '../prepare.js'
import { phone } from './phone.js'
import { loading, pictures } from './pictures.js'

const assets = fileURLToPath(new URL('../../public/assets/', import.meta.url))
const projects = fileURLToPath(new URL('../../native/projects/', import.meta.url))
const wanted = process.argv[2] ?? ''

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage({ deviceScaleFactor: 2 })

const places = [
  ...Object.entries(pictures).map(([name, picture]) => [name, join(assets, name), picture]),
  ...Object.entries(phone).map(([name, picture]) => [name, join(projects, name), picture]),
]
for (const [name, file, picture] of places) {
  if (!name.includes(wanted)) continue
  mkdirSync(dirname(file), { recursive: true })
  if (name.endsWith('.jpg')) writeFileSync(file, await shot(picture, { type: 'jpeg', quality: 88 }))
  else writeFileSync(file, fewColours(await shot(picture, { omitBackground: true })))
}
if (loading.name.includes(wanted)) await animate(loading)
await browser.close()

async function shot({ width, height, drawing }, options) {
  await page.setViewportSize({ width, height })
  await page.setContent(
    `<body style="margin:0"><svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" style="display:block">${drawing}</svg>`,
  )
  return page.screenshot(options)
}

function fewColours(png) {
  return execFileSync('pngquant', ['--nofs', '--strip', '--speed', '1', '128', '-'], { input: png })
}

async function animate({ name, steps, draw }) {
  const folder = mkdtempSync(join(tmpdir(), 'pictures-'))
  const frames = []
  for (let step = 0; step < steps; step++) {
    frames.push(join(folder, `${step}.png`))
    writeFileSync(frames[step], await shot(draw(step), { omitBackground: true }))
  }
  // GIF has no partial transparency, so the alpha channel is thresholded.
  const edges = '-channel A -threshold 50% +channel +dither'.split(' ')
  const rhythm = '-delay 5 -dispose background'.split(' ')
  execFileSync('convert', [...rhythm, ...frames, ...edges, '-loop', '0', join(assets, name)])
  rmSync(folder, { recursive: true })
}

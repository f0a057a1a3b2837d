// `npm run journeys:oldest`: the end-to-end tests in the oldest Android web view that the app supports. Only on Linux.
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { brotliDecompressSync } from 'node:zlib'
import { run } from './prepare.js'

const { androidWebView } = JSON.parse(readFileSync('package.json', 'utf8')).oldestSupported
const folder = resolve(`node_modules/.cache/chromium-${androidWebView}`)

// The package contains a real Chromium of that version. It is not in package.json, because no other command needs it.
if (!existsSync(`${folder}/chromium`)) {
  mkdirSync(folder, { recursive: true })
  const name = '@sparticuz/chromium'
  const options = ['--prefix', folder, '--no-audit', '--no-fund', '--loglevel=error']
  if (run('npm', ['install', ...options, `${name}@${androidWebView}.0.0`]) !== 0) process.exit(1)
  const packed = readFileSync(`${folder}/node_modules/${name}/bin/chromium.br`)
  writeFileSync(`${folder}/unpacked`, brotliDecompressSync(packed), { mode: 0o755 })
  renameSync(`${folder}/unpacked`, `${folder}/chromium`) // last, so that an interrupted installation starts again
}

const env = { ...process.env, PATH: `${folder}:${process.env.PATH}` } // `findChromium` takes the first one
process.exit(run('npx', ['playwright', 'test', ...process.argv.slice(2)], { env }))

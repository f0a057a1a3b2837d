// What `npm start` and `npm test` need on a machine that has nothing but Node.
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

export function run(command, args, options = {}) {
  const { status } = spawnSync(command, args, {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    ...options,
  })
  return status ?? 1
}

export function ensurePackages() {
  if (existsSync('node_modules/.package-lock.json')) return
  console.log('Installing packages …')
  if (run('npm', ['ci', '--no-audit', '--no-fund']) !== 0) process.exit(1)
}

/** The browser that the journeys run in: the machine's Chromium, else Playwright's own. */
export function ensureBrowser() {
  const found = findChromium()
  if (found) return found
  console.log('Installing a browser …')
  const isDebianRoot = existsSync('/usr/bin/apt-get') && process.getuid?.() === 0
  if (isDebianRoot) {
    run('apt-get', ['update', '-qq'])
    run('apt-get', ['install', '-y', '-qq', 'chromium', 'fonts-noto-cjk'])
    return findChromium()
  }
  run('npx', ['playwright', 'install', 'chromium'])
  return undefined
}

export function findChromium() {
  const names = ['chromium', 'chromium-browser', 'google-chrome']
  return names
    .flatMap((name) => (process.env.PATH ?? '').split(':').map((folder) => `${folder}/${name}`))
    .find((path) => existsSync(path))
}

// What `npm start` and `npm test` need on a machine that has nothing but Node.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'

export function run(command, args, options = {}) {
  const { status } = spawnSync(command, args, {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    ...options,
  })
  return status ?? 1
}

export function ensurePackages() {
  if (arePackagesThere()) return
  console.log('Installing packages …')
  if (run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']) !== 0) process.exit(1)
}

/** False on a fresh clone, and after a pull that asks for other packages. */
function arePackagesThere() {
  const packagesIn = (lockFile) => JSON.parse(readFileSync(lockFile, 'utf8')).packages
  try {
    const there = packagesIn('node_modules/.package-lock.json')
    return Object.entries(packagesIn('package-lock.json')).every(
      ([path, { version, optional }]) => !path || optional || there[path]?.version === version,
    )
  } catch {
    return false
  }
}

/** The browser that the journeys run in: the machine's Chromium, else Playwright's own. */
export function ensureBrowser() {
  if (findChromium()) return
  console.log('Installing a browser …')
  const isDebianRoot = existsSync('/usr/bin/apt-get') && process.getuid?.() === 0
  if (isDebianRoot) {
    run('apt-get', ['update', '-qq'])
    run('apt-get', ['install', '-y', '-qq', 'chromium', 'fonts-noto-cjk'])
    if (findChromium()) return
  }
  // Ubuntu has no such package.
  run('npx', ['playwright', 'install', ...(isDebianRoot ? ['--with-deps'] : []), 'chromium'])
}

export function findChromium() {
  const names = ['chromium', 'chromium-browser', 'google-chrome']
  return names
    .flatMap((name) => (process.env.PATH ?? '').split(':').map((folder) => `${folder}/${name}`))
    .find((path) => existsSync(path))
}

// Installs what `npm start` and `npm test` need on a machine that has only Node.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'

export function run(command, args, options = {}) {
  const settings = { stdio: 'inherit', ...options }
  // On Windows, npm and npx are scripts, which need a shell. Node warns if its arguments come as a list.
  const { status } =
    process.platform === 'win32'
      ? spawnSync([command, ...args].join(' '), { ...settings, shell: true })
      : spawnSync(command, args, settings)
  return status ?? 1
}

export function ensurePackages() {
  if (arePackagesThere()) return
  console.log('Installing packages …')
  if (run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']) !== 0) process.exit(1)
}

/** Returns false on a fresh clone, and after a pull that changes the required packages. */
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

/** Makes sure that the end-to-end tests have a browser: the machine's Chromium, or else Playwright's own. */
export function ensureBrowser() {
  if (findChromium()) return
  console.log('Installing a browser …')
  const isDebianRoot = existsSync('/usr/bin/apt-get') && process.getuid?.() === 0
  if (isDebianRoot) {
    run('apt-get', ['update', '-qq'])
    run('apt-get', ['install', '-y', '-qq', 'chromium', 'fonts-noto-cjk'])
    if (findChromium()) return
  }
  // On all other systems. Ubuntu has apt-get, but no package `chromium`.
  if (isDebianRoot) run('npx', ['playwright', 'install-deps', 'chromium'])
  if (run('npx', ['playwright', 'install', 'chromium']) === 0) return
  console.error(`
The end-to-end tests need a browser, but the download failed. On Linux, you can install Chromium instead.
Otherwise set HTTPS_PROXY to your proxy, or PLAYWRIGHT_DOWNLOAD_HOST to a mirror of Playwright's browsers.`)
  process.exit(1)
}

export function findChromium() {
  const names = ['chromium', 'chromium-browser', 'google-chrome']
  return names
    .flatMap((name) => (process.env.PATH ?? '').split(':').map((folder) => `${folder}/${name}`))
    .find((path) => existsSync(path))
}

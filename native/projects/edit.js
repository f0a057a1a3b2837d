import { readFileSync, rmSync, writeFileSync } from 'node:fs'

/** Returns a change for `edit` that inserts `lines` before `end`, in place of those from an earlier sync. */
export function before(end, lines) {
  const mark = '<!-- from tools/nativeProjects.js -->'
  return [new RegExp(`(\\s*${mark}[^]*?)?\\s*${end}`), `\n${mark}${lines}\n${end}`]
}

/** Applies changes to a file. Throws if one matches nothing: a new version of Capacitor may generate other files. */
export function edit(file, ...changes) {
  let text = readFileSync(file, 'utf8')
  for (const [place, change] of changes) {
    if (text.search(place) < 0) throw new Error(`${file}: nothing matches ${place}`)
    text = text.replace(place, change)
  }
  writeFileSync(file, text)
}

export function readJson(file) {
  return JSON.parse(readFileSync(file, 'utf8'))
}

export function remove(path) {
  rmSync(path, { recursive: true, force: true })
}

// `npm test`: all checks, the fastest first. Works on a fresh clone.
import { readFileSync, rmSync } from 'node:fs'
import { ensureBrowser, ensurePackages, run } from './prepare.js'

ensurePackages()
ensureBrowser()

const unitReport = 'node_modules/.cache/unit.json'
const journeyReport = 'node_modules/.cache/journeys.json'
for (const report of [unitReport, journeyReport]) rmSync(report, { force: true })

const steps = [
  ['types', ['vue-tsc', '--noEmit']],
  ['linter', ['eslint', '.']],
  [
    'unit tests',
    ['vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile.json=${unitReport}`],
  ],
  ['build', ['vite', 'build', '--logLevel=warn']],
  ['journeys', ['playwright', 'test'], { PLAYWRIGHT_JSON_OUTPUT_NAME: journeyReport }],
]

let isGreen = true
for (const [name, command, env] of steps) {
  console.log(`\n== ${name}`)
  if (run('npx', command, { env: { ...process.env, ...env } }) === 0) continue
  console.error(`\n${name} failed`)
  isGreen = false
  break
}

const unit = read(unitReport, { numPassedTests: 0, numFailedTests: 0 })
const { stats } = read(journeyReport, { stats: { expected: 0, unexpected: 0, flaky: 0 } })
const failed = unit.numFailedTests + stats.unexpected
console.log(`\n${unit.numPassedTests + stats.expected + stats.flaky} passed, ${failed} failed`)
process.exit(isGreen ? 0 : 1)

function read(report, none) {
  try {
    return JSON.parse(readFileSync(report, 'utf8'))
  } catch {
    return none
  }
}

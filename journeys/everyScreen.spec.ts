// Opens every screen that an area's `pages.ts` names, on a narrow phone, with servers that work, fail, send bad data or
// respond late, and on a turned phone.
// SCREENS selects area folders or screen names: `SCREENS=wallet` or `SCREENS='^repair|Meeting' npm run journeys`.
import { readdirSync } from 'node:fs'
import { inspector, type Manner } from './everyScreen/inspector'
import { legibility } from './everyScreen/legibility'
import { alwaysGiven, keylessReads, otherParams } from './everyScreen/params'
import { swaps } from './everyScreen/swaps'
import { expect, test } from './fixtures'
import { covered, turn } from './turned'

/** On a turned phone, these are higher than the screen. They only open in popovers, which turn or scroll them. */
const popovers = ['AddFamily', 'DrawDemoPage']

/**
 * While the responses arrive, buttons move here: the screens show an order's dishes or goods, and the order itself doesn't
 * say how many there are.
 */
const growing = ['orderBasicList', 'orderInfoBasicList', 'evaluationOrderAdd', 'evaluationAdd']

const manners: [title: string, manner: Manner, hasParams: boolean, isTurned?: true][] = [
  ['at the demo school', 'sound', true],
  ['on a turned phone', 'sound', true, true],
  ['without its parameters', 'sound', false],
  ['with a dead server', 'dead', true],
  ['with a server that refuses all requests', 'refusing', true],
  ['with answers that are no JSON', 'garbled', true],
  ['if the server sends null rows and null values', 'nulls', true],
  ['if the server sends null instead of rows', 'rowless', true],
  ['if the server sends HTML in every value', 'markup', true],
  ['with very long texts', 'long', true],
  ['while the responses arrive one by one, the latest first', 'late', true],
]

/** The schools' own colours, for states and for a card's second line. Their contrast is not checked. */
const givenColours =
  '#00c6d7 #5cb85c #d9534f #f0ad4e #848689 #ff5c2a #fa2a41 #fa2f41 #34c14a #fa283c #fbae44 #e08141'.split(' ')

const screens = await findScreens(process.env.SCREENS)

test.use({ viewport: { width: 360, height: 740 } })

for (const [title, manner, hasParams, isTurned] of manners) {
  test(`every screen is displayed correctly ${title}`, async ({ app, page, school }) => {
    test.setTimeout(180_000 + screens.length * 2000)
    await page.addInitScript(inspector)
    await page.addInitScript(swaps)
    await page.addInitScript(legibility, givenColours)
    await app.signIn()
    if (manner === 'late') await app.addToCart('G0002', 'G0010') // of two merchants
    await page.waitForFunction(() => 'steering' in window)
    const row = hasParams ? { ...(await school.columns()), ...otherParams } : {}
    if (isTurned) await turn(page)
    const plan = { manner, covered: isTurned && covered, row, keylessReads }
    await page.evaluate((plan) => window.inspector.begin(plan), plan)

    const faults: string[] = []
    for (const name of screens) {
      if (isTurned && popovers.includes(name)) continue
      if (manner === 'late' && growing.includes(name)) continue
      const visit = [name, alwaysGiven[name]] as const
      const found = await page.evaluate((visit) => window.inspector.visit(...visit), visit)
      faults.push(...found.map((fault) => `${name}: ${fault}`))
    }
    expect(faults.length, `\n${faults.join('\n')}\n`).toBe(0)
  })
}

async function findScreens(wish = ''): Promise<string[]> {
  const areas = readdirSync(new URL('../src/screens', import.meta.url), { withFileTypes: true })
    .filter((entry) => entry.isDirectory())
    .map(({ name }) => name)
  const wishes = wish.split('|')
  const isWanted = (area: string, name: string) =>
    wishes.some((one) => (areas.includes(one) ? one === area : new RegExp(one).test(name)))

  const found: string[] = []
  for (const area of areas) {
    const { default: pages } = await import(`../src/screens/${area}/pages.ts`)
    found.push(...Object.keys(pages).filter((name) => isWanted(area, name)))
  }
  if (!found.length) throw new Error(`no screen matches "${wish}"`)
  return found
}

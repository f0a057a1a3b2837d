// What people do on a bad day: they try again until they read, or see, that it is done.
import { expect } from 'vitest'
import { sameErrand } from '../src/backend/attempts'
import type { AlertTexts } from '../src/backend/stage'
import type { DeclaredScreen } from '../src/runtime'
import type { Phone } from './Phone'

export interface Errand {
  what: string
  /** Goes where it is done and fills in what is needed. Gives the tap that counts, unless it isn't offered. */
  prepare(): Promise<(() => unknown) | undefined>
  /** How many of it the school has. */
  stored(): number
  /** How many of it the screens show; by default they are trusted to show what the school has. */
  sees?(): Promise<number>
  /** Whether a text says that it is done. */
  isDone?: (text: string) => boolean
}

/**
 * Somebody means one thing, once. Whatever the network does, he may be told that it is done only if it is, and in the
 * end it is there once. He may lose his patience, leave, or start the app anew; and he doesn't always look whether it
 * is there before he tries again. The network is bad for his first five tries.
 */
export async function means(
  phone: Phone,
  { what, prepare, stored, sees = async () => stored(), isDone = isSuccess }: Errand,
) {
  const { world, told } = phone
  const { dice } = world
  const before = stored()
  const begun = told.length
  let looked = begun
  let hasLooked = false
  let tappedAt = Infinity
  const hasRead = (words: RegExp, since = looked) => told.slice(since).some((text) => words.test(text))
  // Once he has read that an earlier one stands in for this one, he believes only his eyes.
  const success = () => (hasRead(ofEarlier, begun) ? undefined : told.slice(looked).find(isDone))
  phone.answers = ({ message = '', buttons }: AlertTexts) =>
    message.includes('仍要再次') && !hasLooked ? 0 : buttons.length - 1
  world.note(phone, `MEANS ${what}`)
  if (dice.chance(0.1)) world.network.passNight()
  const restarts = dice.chance(0.4) // which must cure nothing: most people never do

  for (let tries = 0; ; tries++) {
    expect(tries, `tries ${what}`).toBeLessThan(10)
    if (tries < 5) world.isNetworkBad = true
    else await world.network.recover()
    if (tries < 5 && restarts && dice.chance(0.5)) phone.start()
    const tap = await prepare()
    const tapped = told.length
    // After so long the same again would count as another one, so he looks first.
    const isLate = !hasLooked && Date.now() - tappedAt > sameErrand
    if (tap && !isLate && !success() && !hasRead(ofEarlier)) {
      tappedAt = Date.now()
      const isHasty = dice.chance(0.2)
      await world.until(tap(), isHasty ? dice.upTo(8000) : undefined)
      if (isHasty) await phone.leave()
      if (!isHasty || dice.chance(0.5)) await world.calm()
    }
    if (success()) {
      expect(stored(), `${what}: stored when told "${success()}"`).toBeGreaterThan(before)
      break
    }
    // Only who has read of trouble, and of no success, may try again at once.
    const read = told.slice(tapped)
    const isTroubled =
      !read.some(isDone) && read.some((text) => /没有收到|失败|(?<!设置)异常|稍[候后]/.test(text))
    hasLooked = !isTroubled || hasRead(ofEarlier) || hasRead(/仍要再次|核对账单/) || dice.chance(0.5)
    looked = told.length
    if (!hasLooked) continue
    await phone.leave()
    await world.calm()
    await world.network.recover() // he looks until he knows
    const isThere = (await sees()) > before
    world.note(phone, isThere ? 'sees it' : 'sees nothing of it')
    if (isThere) break
  }
  await world.network.recover()
  await world.pass(30_000) // what is late arrives
  expect(stored() - before, `${what}: stored`).toBe(1)
  await phone.leave()
}

/** Says that an earlier one stands, and not the one that was just sent. */
export const ofEarlier = /没有重复提交|之后的修改没有提交|请先查看现在的步骤/

/** Questions, and words such as "perhaps it has succeeded", tell of no success. */
export const isSuccess = (text: string) =>
  /(?<!(可能|是否|没有|未|不)(已经)?(提交|支付)?)(成功|已经生效|已经完成)/.test(text) && !text.endsWith('？')

/** Opens a list, again until all of it has come. */
export async function reads(phone: Phone, name: string, tab?: string): Promise<DeclaredScreen> {
  for (let tries = 0; ; tries++) {
    expect(tries, `tries to read ${name}`).toBeLessThan(5)
    if (tries === 3) await phone.world.network.recover()
    await phone.leave()
    const screen = await phone.open(name)
    if (tab) await phone.does(() => screen.onActionClick(tab))
    const { status, isStale, rows } = screen.list!
    if (status === 'list' && !isStale && rows.every((row) => !screen.children.of(row)?.hasFailed))
      return screen
  }
}

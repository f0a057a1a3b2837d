// How a simulated user does an errand, such as filing a form, on a bad network: they try again until the app says or
// shows that it is done.
import { expect } from 'vitest'
import { sameErrand } from '../src/backend/attempts'
import type { AlertTexts } from '../src/backend/stage'
import type { DeclaredScreen } from '../src/runtime'
import type { Phone } from './Phone'

export interface Errand {
  what: string
  /** Opens the screen and fills in the form. Resolves to the tap that sends it, if the app offers one. */
  prepare(): Promise<(() => unknown) | undefined>
  /** Returns how many times the school has stored the errand's result. */
  stored(): number
  /** Resolves to how many results the screens show. By default this is what the school has stored. */
  sees?(): Promise<number>
  /** Tells whether a toast or dialog reports success. */
  isDone?: (text: string) => boolean
}

/**
 * Plays a user who wants one thing, once. Whatever the network does, the app may report success only if the school has
 * stored it, and in the end the school must have it exactly once. The user may leave too early, restart the app, or try
 * again without looking whether the first try has worked. The network is bad for the first five tries.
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
  // After a message that an earlier write counts instead of this one, the user trusts only what the screens show.
  const success = () => (hasRead(ofEarlier, begun) ? undefined : told.slice(looked).find(isDone))
  phone.answers = ({ message = '', buttons }: AlertTexts) =>
    message.includes('仍要再次') && !hasLooked ? 0 : buttons.length - 1
  world.note(phone, `WANTS: ${what}`)
  if (dice.chance(0.1)) world.network.passNight()
  const restarts = dice.chance(0.4) // not always: most users never restart, so the app must recover without it

  for (let tries = 0; ; tries++) {
    expect(tries, `${what}: number of tries`).toBeLessThan(10)
    if (tries < 5) world.isNetworkBad = true
    else await world.network.recover()
    if (tries < 5 && restarts && dice.chance(0.5)) phone.start()
    const tap = await prepare()
    const tapped = told.length
    // After `sameErrand` ms an identical write counts as a new one, so the user looks first.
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
    // The user may try again without looking only if the app has reported a problem, and no success.
    const read = told.slice(tapped)
    const isTroubled =
      !read.some(isDone) && read.some((text) => /没有收到|失败|(?<!设置)异常|稍[候后]/.test(text))
    hasLooked = !isTroubled || hasRead(ofEarlier) || hasRead(/仍要再次|核对账单/) || dice.chance(0.5)
    looked = told.length
    if (!hasLooked) continue
    await phone.leave()
    await world.calm()
    await world.network.recover() // so that the screens load
    const isThere = (await sees()) > before
    world.note(phone, isThere ? 'sees it' : 'sees nothing of it')
    if (isThere) break
  }
  await world.network.recover()
  await world.pass(30_000) // late requests arrive
  expect(stored() - before, `${what}: times stored`).toBe(1)
  await phone.leave()
}

/** Messages which say that an earlier write counts, and that the latest one was not sent. */
export const ofEarlier = /没有重复提交|之后的修改没有提交|请先查看现在的步骤/

/** Tells whether a text reports success. A question doesn't, nor does a phrase such as "it may have succeeded". */
export const isSuccess = (text: string) =>
  /(?<!(可能|是否|没有|未|不)(已经)?(提交|支付)?)(成功|已经生效|已经完成)/.test(text) && !text.endsWith('？')

/** Opens a list, and opens it again until everything in it has loaded. */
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

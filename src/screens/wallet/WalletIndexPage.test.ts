import { expect, it } from 'vitest'
import { fakeApp, hold } from '../../testing/fakeApp'
import { soundAccount } from '../../testing/fakeTill'
import type { ScreenClass } from '../../ui/screen/Screen'
import { WalletDetailListPage } from './WalletBills'
import { WalletIndexPage } from './WalletIndexPage'

it('reads the account again at a tap on an entry that needs it, if the first read failed', async () => {
  const answers = [undefined, undefined, soundAccount]
  const { open, opened } = fakeApp({ answer: () => answers.shift() })
  const wallet = await open(WalletIndexPage)
  await wallet.allpush('PayChongzhiPage')
  expect([wallet.balance, opened]).toEqual(['', []])
  await wallet.allpush('PayChongzhiPage')
  expect(opened).toEqual([['PayChongzhiPage', undefined]])
})

it.each<[string, ScreenClass]>([
  ['the account', WalletIndexPage],
  ['the bills', WalletDetailListPage],
])(
  'if a screen is left while it reads %s, a lost response is not reported on the next one',
  async (_, Page) => {
    const { open, held, seen } = fakeApp({ answer: () => hold })
    const screen = await open(Page)
    await screen.close()
    for (const read of held) await read.release()
    expect(seen).toEqual(['closed'])
  },
)

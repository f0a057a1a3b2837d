import { expect, it } from 'vitest'
import { fakeApp, hold } from '../../testing/fakeApp'
import { soundAccount } from '../../testing/fakeTill'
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

it('does not report a lost response on the next screen', async () => {
  const { open, held, seen } = fakeApp({ answer: () => hold })
  const wallet = await open(WalletIndexPage)
  await wallet.close()
  for (const read of held) await read.release()
  expect(seen).toEqual(['closed'])
})

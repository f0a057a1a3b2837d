import { expect, it } from 'vitest'
import { adding } from '../../backend/records'
import { anyTable } from '../../backend/tables'
import { fakeApp, hold, rows, settled } from '../../testing/fakeApp'
import { Screen } from './Screen'

class NotePage extends Screen {
  save() {
    return this.write(adding(anyTable('srv_note'), [{ text: '好' }]))
  }
}

it('does not store the same row twice if the user closes the screen before the response and tries again', async () => {
  const answers = [hold, rows()] as const
  let sent = 0
  const { open, held } = fakeApp({ answer: { srv_note: () => answers[sent++] } })
  const first = await open(NotePage)
  void first.save()
  await settled()
  first.end()
  await held[0]!.release(rows())
  expect(await (await open(NotePage)).save()).toMatchObject({ isStored: true })
  expect(sent).toBe(1)
})

import { afterEach, expect, it, vi } from 'vitest'
import { WebSocketService } from './sockets'

class Line extends EventTarget {
  static OPEN = 1
  readyState = 1
  send = vi.fn()
  arrive(type: string, more = {}) {
    this.dispatchEvent(Object.assign(new Event(type), more))
  }
}

afterEach(() => vi.unstubAllGlobals())

it('streams the messages until the socket closes or fails', async () => {
  const lines: Line[] = []
  vi.stubGlobal(
    'WebSocket',
    Object.assign(
      function () {
        return lines[lines.push(new Line()) - 1]
      },
      { OPEN: 1 },
    ),
  )
  const sockets = new WebSocketService()
  sockets.sendMessage('too early')

  const texts = sockets.createObservableSocket('ws://a').getReader()
  lines[0]!.arrive('message', { data: '你好' })
  lines[0]!.arrive('close')
  expect(await texts.read()).toEqual({ done: false, value: '你好' })
  expect(await texts.read()).toMatchObject({ done: true })

  const broken = sockets.createObservableSocket('ws://b').getReader()
  sockets.sendMessage('发送消息')
  expect(lines.map(({ send }) => send.mock.calls.flat())).toEqual([[], ['发送消息']])
  lines[1]!.arrive('error')
  lines[1]!.arrive('close')
  await expect(broken.read()).rejects.toBeTruthy()
})

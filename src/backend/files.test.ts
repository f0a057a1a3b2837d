import { expect, it, onTestFinished, vi } from 'vitest'
import { fakeApp } from '../testing/fakeApp'

it('stores different files under different names, always inside the app folder', async () => {
  const opened: string[] = []
  const files = { folder: () => 'file:///app/file/', open: async (path: string) => void opened.push(path) }
  const { app } = fakeApp({ device: { files } })

  for (const fileurl of ['/2025/通知.pdf', '/2026/通知.pdf', '/..%2F..%2Fx.PDF', '/2025/通知.pdf'])
    await app.files.openFile({ fileurl })

  for (const path of opened) expect(path).toMatch(/^file:\/\/\/app\/file\/\w+\.pdf$/)
  expect(new Set(opened).size).toBe(3)
})

it('uploads a ".jpeg" as ".jpg"', async () => {
  const { app } = fakeApp()
  let sent: FormData | undefined
  vi.stubGlobal('fetch', async (_: string, { body }: { body: FormData }) => {
    sent = body
    return Response.json({ fileurl: '/a.jpg' })
  })

  await app.files.uploadFile(['1.jpeg', '2.JPEG', '3.jpeg.png'])
  expect(sent!.getAll('file').map((file) => (file as File).name)).toEqual(['1.jpg', '2.jpg', '3.jpeg.png'])
})

it('gives up an upload after five minutes without a response', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { app, toasts } = fakeApp()
  vi.stubGlobal('fetch', () => new Promise(() => {}))
  const upload = app.files.uploadFile(['1.jpg'])
  await vi.advanceTimersByTimeAsync(5 * 60_000)
  expect([await upload, toasts]).toEqual([undefined, ['上传失败,请稍候再试!']])
})

import { Capacitor } from '@capacitor/core'
import { beforeEach, expect, it, vi } from 'vitest'
import { findFiles } from './files'

// A phone on which the app can access only its own folder.
const disk = new Map<string, string>()
type Call = Record<'path' | 'data' | 'from' | 'to' | 'directory', string> & { recursive?: boolean }
function inOwnFolder(act: (call: Call) => void) {
  return async (call: Call) => {
    if (call.directory !== 'CACHE') throw new Error('no permission')
    act(call)
  }
}
const bytes = (data: string) => Buffer.from(data, 'base64').toString('latin1')

vi.mock('@capacitor/filesystem', () => ({
  Directory: { Cache: 'CACHE' },
  Filesystem: {
    getUri: async () => ({ uri: 'file:///app' }),
    stat: inOwnFolder(({ path }) => {
      if (!disk.has(path)) throw new Error('no such file')
    }),
    writeFile: inOwnFolder(({ path, data, recursive }) => {
      if (!recursive) throw new Error('no such folder')
      disk.set(path, bytes(data))
    }),
    appendFile: inOwnFolder(({ path, data }) => disk.set(path, disk.get(path) + bytes(data))),
    rename: inOwnFolder(({ from, to }) => {
      disk.set(to, disk.get(from)!)
      disk.delete(from)
    }),
    deleteFile: inOwnFolder(({ path }) => disk.delete(path)),
  },
}))

const opener = vi.hoisted(() => ({ open: vi.fn() }))
vi.mock('@capacitor-community/file-opener', () => ({ FileOpener: opener }))

const answers: Record<string, () => BodyInit> = {
  '/notice.pdf': () => '%PDF',
  '/large.pdf': () => '%PDF' + '0123456789'.repeat(105_000),
  '/broken': () =>
    new ReadableStream({
      start(line) {
        line.enqueue(new TextEncoder().encode('%P'))
        line.error(new Error('connection lost'))
      },
    }),
  '/login': () => '\n<!DOCTYPE html><title>校园网登录</title><form><input name="user"></form>',
  '/redirect': () => '<script>top.self.location.href="http://10.0.0.1/eportal"</script>',
  '/refusal': () => '{ "resultMessage": "您还没有登录或登录已失效", "state": "FAILURE" }',
  '/comment': () => '<!-- v2 --><html><form><input name="user"></form></html>',
  '/gateway': () => '<h1>502 Bad Gateway</h1>',
  '/maintenance': () => '<html><body><h1>系统维护中</h1></body></html>',
  '/empty': () => '',
  '/table': () => '<html><head><meta charset="utf-8"></head><table><tr><td>值班表</td></tr></table></html>',
  '/workbook': () =>
    '<html xmlns:x="urn:schemas-microsoft-com:office:excel"><script>fnBuildFrameset()</script></html>',
}

beforeEach(() => {
  disk.clear()
  vi.stubGlobal('fetch', async (url: string) => {
    const answer = answers[new URL(url).pathname]
    return new Response(answer?.() ?? 'not found', { status: answer ? 200 : 404 })
  })
})

async function download(path: string, name: string) {
  const files = await findFiles()
  await files.download(`http://school${path}`, files.folder('file') + name)
}

it('keeps only complete downloads, and never downloads a file again', async () => {
  await expect(download('/broken', 'notice.pdf')).rejects.toThrow('connection lost')
  await expect(download('/gone.pdf', 'notice.pdf')).rejects.toThrow('404')
  expect([...disk]).toEqual([])

  await download('/notice.pdf', 'notice.pdf')
  await download('/broken', 'notice.pdf')
  expect([...disk]).toEqual([['file/notice.pdf', '%PDF']])
})

it('keeps every byte of a large file', async () => {
  await download('/large.pdf', 'large.pdf')
  expect(disk.get('file/large.pdf')).toBe(answers['/large.pdf']!())
})

it('a slow download succeeds on iOS, where the file arrives in one piece at the end', async () => {
  vi.useFakeTimers()
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('ios')
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
    return new Promise<Response>((resolve, fail) => {
      signal!.addEventListener('abort', () => fail(signal!.reason))
      setTimeout(() => resolve(new Response('%PDF')), 3 * 60_000)
    })
  })
  const end = download('/notice.pdf', 'notice.pdf')
  await Promise.all([end, vi.advanceTimersByTimeAsync(3 * 60_000)]).finally(() => {
    vi.useRealTimers()
    vi.restoreAllMocks()
  })
  expect(disk.size).toBe(1)
})

// An iPhone doesn't know some of the types, and then refuses the file.
it.each([
  ['android', 'image/x-png'],
  ['ios', undefined],
])('opens a file on %s as %s', async (platform, contentType) => {
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValueOnce(platform)
  await (await findFiles()).open('file:///app/file/a.png', 'image/x-png')
  expect(opener.open).toHaveBeenLastCalledWith({ filePath: 'file:///app/file/a.png', contentType })
})

it.each([
  ['/login', 'notice.pdf', false],
  ['/login', 'a picture, which has no suffix', false],
  ['/login', 'notice.txt', false],
  ['/login', 'notice.doc', false],
  ['/redirect', 'notice.xls', false],
  ['/comment', 'notice.doc', false],
  ['/gateway', 'notice.txt', false],
  ['/gateway', 'notice.pdf', false],
  ['/maintenance', 'notice.doc', false],
  ['/empty', 'notice.pdf', false],
  ['/refusal', 'a picture, which has no suffix', false],
  ['/refusal', 'notice.txt', false],
  ['/table', 'notice.html', true],
  ['/table', 'notice.xls', true],
  ['/workbook', 'notice.xls', true],
])('if the server sends %s for %s, the file is kept: %s', async (path, name, isKept) => {
  await download(path, name).catch(() => {})
  expect(disk.size).toBe(isKept ? 1 : 0)
})

import { expect, it, vi } from 'vitest'
import { findFiles } from './files'

const disk = new Set<string>()

vi.mock('@capacitor/filesystem', () => ({
  Directory: {},
  Filesystem: {
    getUri: async () => ({ uri: 'file:///app' }),
    mkdir: () => Promise.reject(new Error('the folder exists')),
    stat: async ({ path }: { path: string }) => {
      if (!disk.has(path)) throw new Error('no such file')
    },
    rename: async ({ from, to }: { from: string; to: string }) => disk.delete(from) && disk.add(to),
    deleteFile: async ({ path }: { path: string }) => disk.delete(path),
  },
}))

vi.mock('@capacitor/file-transfer', () => ({
  FileTransfer: {
    async downloadFile({ url, path }: { url: string; path: string }) {
      disk.add(path) // the first bytes
      if (url.endsWith('/broken')) throw new Error('connection lost')
    },
  },
}))

it('keeps a download only when it is complete, and then for good', async () => {
  const files = await findFiles()
  const notice = files.folder('file') + 'notice.pdf'

  await expect(files.download('http://school/broken', notice)).rejects.toThrow('connection lost')
  expect([...disk]).toEqual([])

  await files.download('http://school/notice.pdf', notice)
  await files.download('http://school/broken', notice)
  expect([...disk]).toEqual(['file:///app/file/notice.pdf'])
})

import { FileOpener } from '@capacitor-community/file-opener'
import { Capacitor } from '@capacitor/core'
import { FileTransfer } from '@capacitor/file-transfer'
import { Directory, Filesystem } from '@capacitor/filesystem'
import type { Files } from '../device'

export async function findFiles(): Promise<Files> {
  // The documents folder on iOS, the app's folder on external storage on Android, which may be missing.
  const root = await Filesystem.getUri({ path: '', directory: Directory.External }).catch(() => undefined)
  return {
    folder: (name) => (root ? `${root.uri.replace(/\/+$/, '')}/${name}/` : ''),
    download,
    read,
    pictureAddress: (address) => Capacitor.convertFileSrc(address),
    open: (address, mimeType) => FileOpener.open({ filePath: address, contentType: mimeType }),
  }
}

let downloads = 0

/** Downloads under a temporary name and renames at the end: an existing file is never fetched again. */
async function download(url: string, address: string): Promise<void> {
  const isKept = await Filesystem.stat({ path: address }).then(
    () => true,
    () => false,
  )
  if (isKept) return

  const folder = address.slice(0, address.lastIndexOf('/'))
  await Filesystem.mkdir({ path: folder, recursive: true }).catch(() => {}) // usually it exists already

  const part = `${address}.${++downloads}.part`
  try {
    await FileTransfer.downloadFile({ url, path: part })
    await Filesystem.rename({ from: part, to: address })
  } catch (error) {
    await Filesystem.deleteFile({ path: part }).catch(() => {})
    throw error
  }
}

async function read(address: string): Promise<File> {
  const answer = await fetch(Capacitor.convertFileSrc(address))
  if (!answer.ok) throw new Error(`no file at ${address}`)
  const content = await answer.blob()
  return new File([content], address.slice(address.lastIndexOf('/') + 1), { type: content.type })
}

import { FileOpener } from '@capacitor-community/file-opener'
import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import type { Files } from '../device'
import { redraw } from '../redraw'

// The app's own cache folder. Other apps can't read it, backups leave it out, and all its files can be downloaded
// again. Paths are relative to it, because Android 10 and older require a permission for a full address.
const directory = Directory.Cache

export async function findFiles(): Promise<Files> {
  const root = await Filesystem.getUri({ path: '', directory }).then(
    ({ uri }) => uri.replace(/\/*$/, '/'),
    () => '',
  )
  return {
    folder: (name) => root && `${root}${name}/`,
    download: (url, address) => download(url, address.slice(root.length)),
    read,
    pictureAddress: (address) => Capacitor.convertFileSrc(address),
    // iOS opens no file of a type that it doesn't know, such as "application/x-png". Without a type it uses the suffix.
    open: (address, mimeType) =>
      FileOpener.open({
        filePath: address,
        contentType: Capacitor.getPlatform() === 'ios' ? undefined : mimeType,
      }),
  }
}

let downloads = 0

/** Downloads to a temporary file and renames it at the end: an existing file is complete and not downloaded again. */
async function download(url: string, path: string): Promise<void> {
  const isKept = await Filesystem.stat({ path, directory }).then(
    () => true,
    () => false,
  )
  if (isKept) return

  const content = await fetchFile(url)
  if (!(await isFile(content, path))) throw new Error('something else came in place of the file')

  const part = `${path}.${++downloads}.part`
  try {
    await write(content, part)
    await Filesystem.rename({ from: part, to: path, directory })
  } catch (error) {
    await Filesystem.deleteFile({ path: part, directory }).catch(() => {})
    throw error
  }
}

const patience = 60_000

/** Gives up when the server has been silent for a minute, however long the whole file takes. */
async function fetchFile(url: string): Promise<Blob> {
  const silence = new AbortController()
  const giveUp = () => silence.abort(new Error('no answer'))
  // On iOS, the native bridge sends nothing before it has the whole file.
  const begin = Capacitor.getPlatform() === 'ios' ? 10 * patience : patience
  let timer = setTimeout(giveUp, begin)
  try {
    const answer = await fetch(url, { signal: silence.signal })
    if (!answer.ok) throw new Error(`status ${answer.status}`)
    const reader = answer.body!.getReader()
    const pieces: Uint8Array<ArrayBuffer>[] = []
    for (let next = await reader.read(); !next.done; next = await reader.read()) {
      pieces.push(next.value)
      clearTimeout(timer)
      timer = setTimeout(giveUp, patience)
    }
    return new Blob(pieces)
  } finally {
    clearTimeout(timer)
  }
}

/**
 * Checks that the server has sent the file, and nothing else. A school may refuse a file with status 200. A campus
 * network answers every request with its own login page until the user has signed in there.
 */
async function isFile(content: Blob, path: string): Promise<boolean> {
  const start = await content.slice(0, 1000).text()
  if (!start || /^\s*\{[^]*"(state|resultCode)"/.test(start)) return false
  if (!/^\s*<[a-z!?]/i.test(start) || /\.(xml|svg)$/.test(path)) return true
  // A .doc or .xls file may contain HTML: Office can save it as such, and servers export tables that way.
  if (!/\.(html?|doc|xls)$/.test(path)) return false
  const page = await content.text()
  if (/urn:schemas-microsoft-com/.test(page)) return true
  const asksForMore = /<(form|input|script|i?frame|meta[^>]+refresh)\b/i.test(page)
  return !asksForMore && (/\.html?$/.test(path) || /<table\b/i.test(page))
}

const slice = 1 << 20 // small, because the native bridge copies each string several times

async function write(content: Blob, path: string): Promise<void> {
  const data = await base64(content.slice(0, slice))
  await Filesystem.writeFile({ path, directory, data, recursive: true }) // creates the folder too
  for (let from = slice; from < content.size; from += slice) {
    await Filesystem.appendFile({ path, directory, data: await base64(content.slice(from, from + slice)) })
  }
}

async function base64(content: Blob): Promise<string> {
  const bytes = new Uint8Array(await content.arrayBuffer())
  const few = 1 << 15 // the browser's stack limits the number of arguments
  let text = ''
  for (let from = 0; from < bytes.length; from += few)
    text += Reflect.apply(String.fromCharCode, undefined, bytes.subarray(from, from + few)) // a spread is slow
  return btoa(text)
}

async function read(address: string): Promise<File> {
  const answer = await fetch(Capacitor.convertFileSrc(address))
  if (!answer.ok) throw new Error(`no file at ${address}`)
  const content = await answer.blob()
  const name = decodeURIComponent(address.slice(address.lastIndexOf('/') + 1))
  const photo = new File([content], name, { type: content.type })
  // The camera plug-in copies the EXIF data of a photo, and leaves a mirrored selfie on its side.
  return redraw(photo).catch(() => photo)
}

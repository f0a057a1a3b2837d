// Uploaded files, kept in memory, and the pictures of the seed rows.
import { randomInt, randomUUID } from 'node:crypto'
import { extname } from 'node:path'
import { day } from './area'
import { drawn } from './pictures'
import { Refusal, type Row } from './query'
import { Bytes, type Visit } from './visit'

const types: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.jpe': 'image/jpeg',
  '.png': 'image/png',
  '.gif': 'image/gif',
  '.pdf': 'application/pdf',
  '.txt': 'text/plain; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
}

/** Stores the uploaded files with a common `file_no`. Returns the record of a single file, or a list of records. */
export async function upload(visit: Visit): Promise<Row> {
  const { school, body, headers } = visit
  const form = await new Response(new Uint8Array(body), {
    headers: { 'content-type': headers['content-type'] ?? '' },
  })
    .formData()
    .catch(() => new FormData())
  const files = form.getAll('file').filter((part) => part instanceof File)
  if (!files.length) throw new Refusal('没有收到文件')
  const file_no = form.get('file_no') || `F${randomInt(2 ** 48 - 1)}`
  const group = school.store.rows('srv_qvfile_service').filter((row) => row.file_no === file_no)
  if (!group.every((row) => isOwn(row, visit))) throw new Refusal('不能修改别人的附件')
  const records = []
  for (const file of files) {
    const suffix = extname(file.name).toLowerCase()
    const fileurl = `/${day(0)}/${randomUUID()}${/^\.\w+$/.test(suffix) ? suffix : ''}`
    school.files.set(fileurl, { type: typeOf(fileurl), bytes: Buffer.from(await file.arrayBuffer()) })
    records.push(school.store.add('srv_qvfile_service', { src_name: file.name, fileurl, file_no }, visit))
  }
  return records.length === 1 ? records[0]! : (records as unknown as Row)
}

/**
 * Allows users to change their own files, and the pictures of their own dishes, whoever has uploaded them. But not if another
 * row has the same files: stalls could otherwise enter them in a dish to delete them. The sample applications share files,
 * which therefore have no owner.
 */
function isOwn({ create_user, file_no }: Row, { user, school: { store } }: Visit): boolean {
  if (!create_user || create_user === user.user_number) return true
  const [files, dishes] = ['srv_qvfile_service', 'srv_rear_order_merchant_dishes'].map((name) =>
    store.rows(name),
  )
  const holders = store.allRows.filter((row) => !files!.includes(row) && Object.values(row).includes(file_no))
  return (
    holders.length > 0 &&
    holders.every((row) => dishes!.includes(row) && row.merchant_no === user.user_number)
  )
}

export function deleteFile(visit: Visit): Row {
  const { school, query } = visit
  const rows = school.store.rows('srv_qvfile_service')
  const index = rows.findIndex((row) => row.fileurl === query.fileurl)
  if (index >= 0 && !isOwn(rows[index]!, visit)) return { resultCode: 'FAILURE', state: '不能删除别人的文件' }
  if (index < 0 && drawn(String(query.fileurl))) return { resultCode: 'SUCCESS', state: '删除成功' }
  if (index < 0) return { resultCode: 'FAILURE', state: '文件不存在' }
  rows.splice(index, 1)
  school.files.delete(query.fileurl as string)
  return { resultCode: 'SUCCESS', state: '删除成功' }
}

export function download({ school, url }: Visit): Bytes {
  // The app asks for a thumbnail as "/a/b_fwsu_300.png". The school makes none, and returns the full picture.
  const path = (url.searchParams.get('filePath') ?? '').replace(/_fwsu_\d+(?=\.)/, '')
  const file = school.files.get(path)
  if (file) return new Bytes(file.type, file.bytes)
  const row = school.store.rows('srv_qvfile_service').find((one) => one.fileurl === path)
  if (row?.text) return new Bytes(typeOf(path), row.text as string)
  const picture = drawn(path)
  if (!picture) throw new Refusal('文件不存在')
  return new Bytes('image/svg+xml', picture)
}

function typeOf(path: string): string {
  return types[extname(path)] ?? 'application/octet-stream'
}

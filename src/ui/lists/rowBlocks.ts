import type { Row } from '../../backend/records'

const blockSize = 20

/** Rows that are laid out together, or skipped together while they are off screen. */
export type Block<Shown> = { row: Shown; index: number; key: string | number }[]

/** Splits rows into blocks. A block with the same rows as in `before` is reused, so that it isn't drawn again. */
export function blocksOf<Shown extends Row>(rows: Shown[], before: Block<Shown>[] = []): Block<Shown>[] {
  return Array.from({ length: Math.ceil(rows.length / blockSize) }, (_, place) => {
    const start = place * blockSize
    const own = rows.slice(start, start + blockSize)
    const old = before[place]
    const isSame = old?.length === own.length && old.every(({ row }, index) => row === own[index])
    return isSame ? old : blockOf(own, start)
  })
}

/** Uses `id` as a row's key. If it is null, or an earlier row has the same, the key is the row's position. */
function blockOf<Shown extends Row>(rows: Shown[], start: number): Block<Shown> {
  const keys = rows.map(({ id }) => (id == null ? undefined : `id ${id}`))
  return rows.map((row, place) => {
    const key = keys[place]
    return { row, index: start + place, key: key && keys.indexOf(key) === place ? key : place }
  })
}

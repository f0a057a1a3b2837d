import type { Row } from '../../backend/records'

const blockSize = 20

/** Rows that are laid out together, or skipped together while they are out of sight. */
export type Block<Shown> = { row: Shown; index: number; key: string | number }[]

/** A block whose rows are the same objects as `before` is the same object too, so that it isn't drawn again. */
export function blocksOf<Shown extends Row>(rows: Shown[], before: Block<Shown>[] = []): Block<Shown>[] {
  return Array.from({ length: Math.ceil(rows.length / blockSize) }, (_, place) => {
    const start = place * blockSize
    const own = rows.slice(start, start + blockSize)
    const old = before[place]
    const isSame = old?.length === own.length && old.every(({ row }, index) => row === own[index])
    return isSame ? old : blockOf(own, start)
  })
}

/** An `id` can be null, or shared by several rows; those are known by their place. */
function blockOf<Shown extends Row>(rows: Shown[], start: number): Block<Shown> {
  const keys = rows.map(({ id }) => (id == null ? undefined : `id ${id}`))
  return rows.map((row, place) => {
    const key = keys[place]
    return { row, index: start + place, key: key && keys.indexOf(key) === place ? key : place }
  })
}

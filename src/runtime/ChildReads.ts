import type { Row } from '../backend/records'
import type { ListStatus } from '../ui/lists/PagedList'

/** How the child reads of each row stand. Kept beside the rows, which travel on as navigation parameters. */
export class ChildReads {
  private reads = new WeakMap<Row, Record<string, { turn: number; status: ListStatus }>>()

  /** "list" once the child rows are there, "catch" after a refusal or without an answer. */
  statusOf(row: Row, into = 'subCh'): ListStatus {
    return this.reads.get(row)?.[into]?.status ?? 'loading'
  }

  /** The function that it gives ends the read, and is false when a newer one has overtaken it. */
  begin(row: Row, into: string): (isRead: boolean) => boolean {
    const turn = (this.reads.get(row)?.[into]?.turn ?? 0) + 1
    const set = (status: ListStatus) =>
      this.reads.set(row, { ...this.reads.get(row), [into]: { turn, status } })
    set('loading')
    return (isRead) => {
      const isLatest = this.reads.get(row)?.[into]?.turn === turn
      if (isLatest) set(isRead ? 'list' : 'catch')
      return isLatest
    }
  }
}

import type { Fact } from '../backend/Fact'
import type { Row } from '../backend/records'

/**
 * The reads of each row's child rows, with their status. The row itself holds only the child rows, because it may be
 * passed to another screen as navigation parameters.
 */
export class ChildFacts {
  private facts = new WeakMap<Row, Record<string, Fact<Row[]>>>()
  /** The latest child rows by their request. A changed row is a new object, and shows them until it has its own. */
  readonly latest = new Map<string, Row[]>()

  /** Returns undefined for a row whose child rows this screen has not requested. */
  of(row: Row, into = 'subCh'): Fact<Row[]> | undefined {
    return this.facts.get(row)?.[into]
  }

  /** Replaces an earlier read of the same child rows. */
  keep(row: Row, into: string, fact: Fact<Row[]>): Fact<Row[]> {
    this.of(row, into)?.end()
    this.facts.set(row, { ...this.facts.get(row), [into]: fact })
    return fact
  }
}

import type { Fact } from '../backend/Fact'
import type { Row } from '../backend/records'

/**
 * How the child reads of each row stand. Kept beside the rows, which have the child rows themselves and travel on
 * with them as navigation parameters.
 */
export class ChildFacts {
  private facts = new WeakMap<Row, Record<string, Fact<Row[]>>>()

  /** Undefined for a row whose child rows this screen has not asked for. */
  of(row: Row, into = 'subCh'): Fact<Row[]> | undefined {
    return this.facts.get(row)?.[into]
  }

  /** The newest read counts. Child rows that an earlier one brought stay known until it is answered. */
  keep(row: Row, into: string, fact: Fact<Row[]>): Fact<Row[]> {
    this.of(row, into)?.end()
    if (row[into].length) fact.set(row[into])
    this.facts.set(row, { ...this.facts.get(row), [into]: fact })
    return fact
  }
}

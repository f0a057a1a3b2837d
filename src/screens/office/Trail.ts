import { reactive } from 'vue'
import type { Api } from '../../backend/api'
import { desc, eq, isAnswered, reading, type ConditionOf, type Query, type Row } from '../../backend/records'
import type { Department } from './tables'

/** A walk through a tree: the breadcrumb, and the entries of the level at its end. */
export abstract class Trail {
  /** The crumbs after "全部". Each is known by its place, since a class and a year may have the same number. */
  path: Department[] = []
  entries: Department[] = []
  /** The last read of this level was refused or got no answer. */
  hasFailed = false
  private turn = 0

  constructor(protected api: Api) {
    return reactive(this) as this
  }

  enter(entry: Department): Promise<void> {
    return this.open([...this.path, entry])
  }

  /** Keeps so many crumbs and reads that level again; 0 is the top. */
  backTo(depth: number): Promise<void> {
    return this.open(this.path.slice(0, depth))
  }

  retry(): Promise<void> {
    return this.backTo(this.path.length)
  }

  protected open(path: Department[], entriesMeanwhile: Department[] = []): Promise<void> {
    const turn = ++this.turn
    this.path = path
    this.entries = entriesMeanwhile
    this.hasFailed = false
    return this.read(() => turn === this.turn)
  }

  /** Reads the level of `path`. `isHere` turns false once the user has left it. */
  protected abstract read(isHere: () => boolean): Promise<void>

  /** No rows after a refusal or without an answer. */
  protected async rowsOf<Found extends Row>(query: Query<Found> | undefined): Promise<Found[]> {
    const { turn } = this
    const answer = query && (await this.api.post(query))
    if (query && turn === this.turn) this.hasFailed = !isAnswered(answer)
    return answer?.data?.filter(Boolean) ?? []
  }
}

export const newestFirst = { order: [desc('create_time')] }

/** The read of a department's sub-departments, or of the top level. Nothing for a department without a number. */
export function departmentsUnder(
  parent: Department | undefined,
  ...first: ConditionOf<'deptService'>[]
): Query<Department> | undefined {
  if (parent && !parent.dept_number) return undefined
  const place: ConditionOf<'deptService'> = parent
    ? eq('parent_number', parent.dept_number)
    : { colName: 'parent_number', ruleType: 'isnull', value: true }
  return reading('deptService', [...first, place], newestFirst)
}

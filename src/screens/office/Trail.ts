import { reactive } from 'vue'
import type { Api } from '../../backend/api'
import { Fact } from '../../backend/Fact'
import {
  desc,
  eq,
  reading,
  type ConditionOf,
  type Query,
  type Response,
  type Row,
} from '../../backend/records'
import type { Department } from './tables'

type Level = Response<Department>

/** A walk through a tree: the breadcrumb, and the entries of the level at its end. */
export abstract class Trail {
  /** The crumbs after "全部". Each is known by its place, since a class and a year may have the same number. */
  path: Department[] = []
  level: Fact<Department[]>

  constructor(protected api: Api) {
    const trail = reactive(this) as this
    this.level = Fact.of<Level>((_, isHere) => trail.read(isHere))
    return trail
  }

  get entries(): Department[] {
    return this.level.value ?? []
  }

  enter(entry: Department): Promise<void> {
    return this.open([...this.path, entry])
  }

  /** Keeps so many crumbs and reads that level again; 0 is the top. */
  backTo(depth: number): Promise<void> {
    return this.open(this.path.slice(0, depth))
  }

  private open(path: Department[]): Promise<void> {
    this.path = path
    return this.level.refresh({ isOther: true })
  }

  /** Reads the level of `path`. `isHere` turns false once the user has left it. */
  protected abstract read(isHere: () => boolean): Promise<Level | undefined>

  /** Where there is nothing to ask, nothing is found. */
  protected async ask<Found extends Row>(
    query: Query<Found> | undefined,
  ): Promise<Response<Found> | undefined> {
    return query ? this.api.select(query) : { data: [] }
  }
}

export const newestFirst = { order: [desc('create_time')] }

/** The read of a department's sub-departments, or of the top level. */
export function departmentsUnder(
  parent: Department | undefined,
  ...first: ConditionOf<'deptService'>[]
): Query<Department> {
  const place: ConditionOf<'deptService'> = parent
    ? eq('parent_number', parent.dept_number)
    : { colName: 'parent_number', ruleType: 'isnull', value: true }
  return reading('deptService', [...first, place], newestFirst)
}

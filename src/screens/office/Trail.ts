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

/** Navigates a tree of departments: the breadcrumbs, and the entries of the current level. */
export abstract class Trail {
  /** The breadcrumbs after "全部". Identified by index, because a class and a year may have the same number. */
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

  /** Goes back to the level after `depth` breadcrumbs, and reads it again. 0 is the top level. */
  backTo(depth: number): Promise<void> {
    return this.open(this.path.slice(0, depth))
  }

  private open(path: Department[]): Promise<void> {
    this.path = path
    return this.level.refresh({ isOther: true })
  }

  /** Reads the level of `path`. `isHere` turns false once the user has left it. */
  protected abstract read(isHere: () => boolean): Promise<Level | undefined>

  /** Sends a query. Without one, resolves to an empty response. */
  protected async ask<Found extends Row>(
    query: Query<Found> | undefined,
  ): Promise<Response<Found> | undefined> {
    return query ? this.api.select(query) : { data: [] }
  }
}

export const newestFirst = { order: [desc('create_time')] }

/** Returns the query for a department's sub-departments, or for the top level. */
export function departmentsUnder(
  parent: Department | undefined,
  ...first: ConditionOf<'deptService'>[]
): Query<Department> {
  const place: ConditionOf<'deptService'> = parent
    ? eq('parent_number', parent.dept_number)
    : { colName: 'parent_number', ruleType: 'isnull', value: true }
  return reading('deptService', [...first, place], newestFirst)
}

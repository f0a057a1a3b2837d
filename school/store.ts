// The school's tables, and the writes that a request asks for.
import { now, type Area, type Ask, type Nesting, type Table, type View } from './area'
import { isAimed, matches, Refusal, type Query, type Row } from './query'
import { mayRead } from './readers'
import { workflow } from './workflow'
import { writers as all, type Writers } from './writers'

interface Kept extends Table {
  lastId: number
  /** The seed rows as text. If they are unchanged after a hot reload, the table keeps its current rows. */
  seed: string
}

export class Store {
  private tables = new Map<string, Kept>()
  private views = new Map<string, View>()
  /** The rows from before the current transaction with copies of them, for each table that it has accessed. */
  private before?: Map<Kept, [row: Row, copy: Row][]>

  constructor(
    areas: Area[],
    before?: Store,
    private writers: Record<string, Writers> = all,
  ) {
    for (const [name, table] of areas.flatMap((area) => Object.entries(area.tables ?? {}))) {
      if (typeof table === 'function') this.views.set(name, table)
      else this.bring(name, Array.isArray(table) ? { rows: table } : table)
    }
    for (const [name, table] of this.tables) {
      table.lastId = Math.max(0, ...table.rows.map((row) => Number(row.id) || 0))
      for (const row of table.rows) row.id ??= ++table.lastId
      table.seed = JSON.stringify(table.rows)
      const old = before?.tables.get(name)
      if (old?.seed === table.seed) Object.assign(table, { rows: old.rows, lastId: old.lastId })
    }
  }

  private bring(name: string, table: Table) {
    const known = this.tables.get(name)
    this.tables.set(name, {
      ...known,
      ...table,
      rows: [...(known?.rows ?? []), ...table.rows],
      lastId: 0,
      seed: '',
    })
  }

  /** Makes the ids of new rows higher than `id`. */
  startIdsAfter(id: number) {
    for (const table of this.tables.values()) table.lastId = Math.max(table.lastId, id)
  }

  get names(): string[] {
    return [...this.views.keys(), ...[...this.tables.keys()].filter((name) => !this.tables.get(name)!.hidden)]
  }

  get allRows(): Row[] {
    return [...this.tables.values()].flatMap(({ hidden, rows }) => (hidden ? [] : rows))
  }

  /** The number of rows in each table, including hidden ones. */
  get counts(): Record<string, number> {
    return Object.fromEntries([...this.tables].map(([name, { rows }]) => [name, rows.length]))
  }

  /** Returns the stored rows of a table, not copies: a change to a row changes the table. */
  rows(name: string): Row[] {
    return this.table(name).rows
  }

  add(name: string, columns: Row, ask: Ask, nesting: Nesting = { children: [] }): Row {
    const table = this.table(name)
    const { user_number, dept_name } = ask.user
    const made = { id: ++table.lastId, create_user: user_number, create_time: now() }
    // `made` last: a request can't add rows in another user's name. But the author of a document enters its department.
    const row = { create_dept: dept_name, ...columns, ...made }
    table.add?.(row, ask, nesting)
    if (table.scoreOf) takeScore(row, table, table.scoreOf)
    table.rows.push(row)
    return row
  }

  /** Returns the rows that a read asks for, before they are ordered and paged. */
  read(ask: Ask, onlyMine = false): Row[] {
    const { query, user } = ask
    const name = baseName(query)
    const view = this.views.get(name)
    if (view) return view(ask).filter((row) => matches(row, query) && mayRead(name, row, user, ask.school))
    const table = this.open(name)
    const mine = table.mine ?? isAuthor
    const tab = { ...workflow.tabs, ...table.tabs }[query.proc_data_type ?? '']
    const isWanted = (row: Row) =>
      (!onlyMine || mine(row, user, ask.school)) && (!tab || tab(row, user, ask.school, query))
    // As in any database, a row has every column of its table, and null where nothing was stored.
    const columns = [...new Set(table.rows.flatMap((row) => Object.keys(row)))]
    const whole = (row: Row) => Object.fromEntries(columns.map((column) => [column, row[column] ?? null]))
    return this.visible(name, ask)
      .filter((row) => matches(row, query) && isWanted(row))
      .map(whole)
      .map((row) => (table.people ? { ...row, ...namesIn(row, table.people, ask) } : row))
  }

  /** Returns the rows that a user may read, without what is secret. */
  visible(
    name: string,
    ask: Pick<Ask, 'user' | 'school'>,
    isWanted: (row: Row) => boolean = () => true,
  ): Row[] {
    const table = this.table(name)
    return table.rows
      .filter(isWanted)
      .filter((row) => mayRead(name, row, ask.user, ask.school))
      .map((row) => withoutSecrets(row, table, ask.user))
  }

  /** Runs a request's writes, with those of its child and sibling requests. Returns the rows of the request itself. */
  write(query: Query, ask: Ask, parent?: Nesting['parent']): Row[] {
    // The amount of an order was calculated from its goods as they were sent. `depend_keys` could still change their number,
    // so parts ignore them.
    const resolved = this.isPart(query, parent) ? query : dependent(query, parent?.row)
    const rows = this.writeOne(resolved, ask, parent)
    const isNew = kindOf(query) === 'add'
    for (const [index, { child_data_list }] of [query.data ?? []].flat().entries()) {
      const whole = { table: baseName(query), row: rows[index] ?? {}, isNew }
      for (const child of (child_data_list as Query[]) ?? []) this.write(child, ask, whole)
    }
    for (const sibling of query.service_data ?? []) this.write(sibling, ask)
    return rows
  }

  /** Runs writes as a transaction: a refusal rolls all of them back. */
  together<T>(write: () => T): T {
    const before = (this.before = new Map())
    try {
      return write()
    } catch (error) {
      for (const [table, rows] of before)
        table.rows = rows.map(([row, copy]: [Row, Row]) => restored(row, copy))
      throw error
    } finally {
      this.before = undefined
    }
  }

  has(name: string): boolean {
    return this.tables.has(name)
  }

  private table(name: string): Kept {
    const table = this.tables.get(name)
    if (!table) throw new Error(`No table ${name}`)
    if (this.before?.has(table) === false)
      this.before.set(
        table,
        table.rows.map((row) => [row, { ...row }]),
      )
    return table
  }

  /** Looks up a table that requests may access. */
  private open(name: string): Kept {
    if (this.views.has(name)) throw new Refusal(`服务只供查询：${name}`)
    if (!this.tables.has(name) || this.tables.get(name)!.hidden) throw new Refusal(`服务不存在：${name}`)
    return this.table(name)
  }

  /** Returns whether a request adds rows that belong to the new row around it, such as the goods of an order. */
  private isPart(query: Query, parent?: Nesting['parent']): boolean {
    const { partOf } = this.writers[baseName(query)] ?? {}
    return kindOf(query) === 'add' && !!parent?.isNew && partOf?.table === parent.table
  }

  private writeOne(query: Query, ask: Ask, parent?: Nesting['parent']): Row[] {
    const name = baseName(query)
    const table = this.open(name)
    const sent = [query.data ?? []].flat()
    const rows = sent.map(({ child_data_list: _, ...columns }) => columns)
    const kind = kindOf(query)
    checkRight(`${name}_${kind}`, ask) // also for requests inside another request
    if (kind !== 'add' && kind !== 'update' && kind !== 'delete')
      throw new Refusal(`不支持的操作：${query.queryMethod}`)
    const { [kind]: may, partOf } = this.writers[name] ?? {}
    const isPart = this.isPart(query, parent)
    if (!may && !isPart && name !== ask.instance?.service) throw new Refusal('您没有修改这些数据的权限')
    if (kind === 'add') {
      // The school itself links the goods to their order. Otherwise, users could add them to an order that is already paid.
      const link = isPart && { [partOf!.column]: parent!.row[partOf!.key ?? partOf!.column] }
      return rows.map((row, index) => {
        if (!isPart) this.checkWriter(name, kind, { ...row, create_user: ask.user.user_number }, ask)
        const inside = (sent[index]!.child_data_list as Query[]) ?? []
        const children = inside
          .filter((child) => this.isPart(child, { table: name, row, isNew: true }))
          .map((child) => ({ ...child, serviceName: baseName(child) }))
        return this.add(name, { ...row, ...link }, ask, { children, parent })
      })
    }
    if (!isAimed(query)) throw new Refusal('禁止无条件修改操作！')
    const hit = table.rows.filter((row) => {
      const isReadable = mayRead(name, row, ask.user, ask.school)
      return matches(isReadable ? withoutSecrets(row, table, ask.user) : keysOf(row), query)
    })
    for (const row of hit) this.checkWriter(name, kind, row, ask)
    if (kind === 'delete') table.rows = table.rows.filter((row) => !hit.includes(row))
    else for (const row of hit) this.change(name, row, Object.assign({}, ...rows), ask)
    return hit
  }

  private checkWriter(name: string, kind: 'add' | 'update' | 'delete', row: Row, ask: Ask) {
    const isTaken = () => this.rows(name).some((other) => other.proc_instance_no === row.proc_instance_no)
    if (isApplication(name, row, ask) && (kind === 'update' || (kind === 'add' && !isTaken()))) return
    if (kind === 'add' && row.proc_instance_no) throw new Refusal('申请只能通过流程提交')
    const may = this.writers[name]?.[kind]
    if (!may?.(row, ask.user)) throw new Refusal('不能修改别人的记录')
    if (kind === 'add') this.table(name).check?.(row, ask)
  }

  private change(name: string, row: Row, changes: Row, ask: Ask) {
    const isOwn = isApplication(name, row, ask)
    const columns = isOwn ? undefined : this.writers[name]?.columns?.split(/\s+/)
    for (const [column, value] of Object.entries(changes)) {
      const isFixed = columns ? !columns.includes(column) : serverColumns.includes(column)
      if (isFixed && String(value ?? '') !== String(row[column] ?? ''))
        throw new Refusal(`没有修改“${column}”的权限`)
    }
    if (!isOwn && !this.writers[name]?.update?.({ ...row, ...changes }, ask.user))
      throw new Refusal('不能把记录转给别人')
    this.table(name).update?.(row, changes, ask)
    const { id, create_user, create_time } = row
    Object.assign(row, changes, { id, create_user, create_time })
  }
}

/**
 * Only the school changes these columns. Otherwise, users could approve their own application, or correct a returned one so
 * that it belongs to another student or to other goods.
 */
const serverColumns =
  'proc_state proc_instance_no biz_no handle_record handle_user uid person_no order_details_code'.split(' ')
const authorColumns = ['create_user', 'create_dept']

/**
 * Returns what a write can find a row by if the user can't read it: a courier may name a package that another courier has just
 * taken. With more columns, users could try values, such as identity numbers, until a write is refused.
 */
function keysOf(row: Row): Row {
  if (row.proc_instance_no) return { id: row.id } // the other columns would tell who has applied
  const keys = 'id uid user_number stu_id person_id order_no order_code parcel_code package_code'.split(' ')
  return Object.fromEntries(keys.map((column) => [column, row[column]]))
}

/**
 * Empties the columns that the user may not read, such as the author of an anonymous row. Conditions are compared with the
 * result. Otherwise, users could try identity numbers until a request finds a row.
 */
function withoutSecrets(row: Row, { secret = {} }: Table, user: Row): Row {
  const hidden = Object.keys(secret).filter((column) => !secret[column]!(row, user))
  if (row.is_anonymous === '是' && !isAuthor(row, user)) hidden.push(...authorColumns)
  return hidden.length ? { ...row, ...Object.fromEntries(hidden.map((column) => [column, null])) } : row
}

/** Returns whether a row is the application of the process that the request starts, continues or decides. */
function isApplication(name: string, row: Row, { instance }: Ask): boolean {
  return !!instance && name === instance.service && row.proc_instance_no === instance.proc_instance_no
}

/** Checks the stars of a new score, and deletes the earlier score of the same purchase. */
function takeScore(score: Row, table: Table, column: string) {
  const stars = Object.entries(score).flatMap(([name, value]) =>
    name.endsWith('_score') ? [Number(value)] : [],
  )
  if (!stars.every((count) => count >= 0 && count <= 5)) throw new Refusal('评分有误')
  table.rows = table.rows.filter(
    (other) => other[column] == null || String(other[column]) !== String(score[column]),
  )
}

function namesIn(row: Row, people: string[], { school }: Ask): Row {
  const nameOf = (column: string) => school.account(row[column])?.user_disp ?? row[column]
  return Object.fromEntries(people.map((column) => [column, nameOf(column)]))
}

/** Undoes all changes to a row. It stays the same object, because a refund that is under way may hold it. */
function restored(row: Row, copy: Row): Row {
  for (const column of Object.keys(row)) delete row[column]
  return Object.assign(row, copy)
}

/** Returns "add", "update" or "delete", or an empty string for a read. The request has the kind in one of two keys. */
export function kindOf({ interfaceName, queryMethod }: Query): string {
  return /add|update|delete/i.exec(interfaceName || queryMethod || '')?.[0].toLowerCase() ?? ''
}

export function baseName({ serviceName = '' }: Query): string {
  return serviceName.replace(/_select$/, '')
}

export function checkRight(service: string, { school, user }: Ask) {
  const may = school.rights.get(service)
  if (may && !may(user)) throw new Refusal('您没有当前操作的权限')
}

function isAuthor(row: Row, user: Row): boolean {
  return row.create_user === user.user_number
}

// Resolves a child request against its parent row: copies columns from it, or adds conditions on them.
function dependent(query: Query, parent: Row = {}): Query {
  const { depend_keys = [], depend_condition_keys = [], condition = [], data = [] } = query
  const taken = Object.fromEntries(depend_keys.map((key) => [key.add_col, parent[key.depend_key]]))
  return {
    ...query,
    data: [data].flat().map((row) => ({ ...row, ...taken })),
    condition: [
      ...condition,
      ...depend_condition_keys.map((key) => ({
        colName: key.add_col,
        ruleType: key.ruleType,
        value: parent[key.depend_key],
      })),
    ],
  }
}

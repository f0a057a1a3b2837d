// The request protocol. Each query method has its own address, and all take the same kind of query.
import type { Ask } from './area'
import { page, Refusal, type Row } from './query'
import { baseName, checkRight, kindOf } from './store'
import { workflow } from './workflow'

const done: Record<string, string> = { add: '添加成功', update: '修改成功', delete: '删除成功' }

/** `method` is the last part of the address. */
export function serve(method: string, ask: Ask): Row {
  const { query, school, url } = ask
  const { store } = school
  // The payment server takes writes at its "select" address too.
  if (url.searchParams.get('module') === 'pay' && method === 'select') method = query.queryMethod || method
  const kind = method === 'startProc' ? 'add' : kindOf({ queryMethod: method })
  checkRight(`${baseName(query)}_${kind || 'select'}`, ask)

  const service = school.services.get(baseName(query))
  const own = service && store.together(() => service(ask))
  if (own) return success(own)
  if (method === 'startProc' || method === 'approval')
    return success(store.together(() => workflow[method](ask)))
  if (method === 'procAuthority') return success(workflow.procAuthority(ask))
  if (kind) {
    const rows = store.together(() => store.write({ ...query, interfaceName: method }, ask))
    const ids = kind === 'add' ? { ids: rows.map(({ id }) => ({ id })) } : {}
    return success({ resultMessage: done[kind], resultCode: 'SUCCESS', ...ids })
  }
  if (!method.startsWith('select')) throw new Refusal(`不支持的操作：${method}`)

  const found = page(store.read(ask, method === 'selectByUser'), query)
  if (method === 'selectOne') return found.data[0] ?? {}
  const resultMessage = found.data.length ? '查询成功' : '没有查询到数据'
  return success({ resultMessage, ...found, condition: query.condition ?? [] })
}

function success(answer: Row): Row {
  return { state: 'SUCCESS', resultMessage: '操作成功', ...answer }
}

import type { Response, Row } from '../backend/records'
import { pickUserList } from '../backend/userList'
import type { BasePage } from './BasePage'
import type { Field } from './Field'
import { buildLoadQuery, isEnabled } from './loading'
import type { FieldCondition } from './metadata'

/** Lets the user choose the record that a field refers to. */
export async function pickRecord(field: Field): Promise<void> {
  const { ctrl, info } = field
  if (info.isReadonly) return
  const row = await ctrl.app.stage.modal('AutodlgPage', { page: ctrl, loaderName: info.name })
  if (!row) return
  field.setObjectValue(row)
  for (const [column, name] of Object.entries(info.fieldsMap4Finder ?? {})) {
    const sibling = ctrl.fieldMap[name]
    if (sibling) sibling.value = row[column]
  }
}

export async function pickUsers(field: Field): Promise<void> {
  if (!field.info.isReadonly) field.value = await pickUserList(field.ctrl.app.stage, field.value)
}

/** What a picker shows for a keyword: the rows of its loader, narrowed. Fails when there is no answer. */
export async function searchCandidates(ctrl: BasePage, loaderName: string, keyword: string): Promise<Row[]> {
  const loader = ctrl.loaders[loaderName]
  const query = loader && isEnabled(ctrl, loader) && buildLoadQuery(ctrl, loader)
  if (!query) return []
  const filters = (loader.conditionList ?? []).filter(
    (info): info is FieldCondition => typeof info === 'object' && !!info.is4FinderFilter,
  )
  const searched = filters.length
    ? filters
    : [{ colName: labelOf(ctrl, loaderName), ruleType: '[like]' } as const]
  const found = keyword
    ? searched.map(({ colName, ruleType }) => ({ colName, ruleType, value: keyword }))
    : []
  const answer: Response = await ctrl.api.selectRx({ ...query, condition: [...query.condition!, ...found] })
  return answer.data ?? []
}

/** The column that names a record in a picker. */
export function labelOf(ctrl: BasePage, loaderName: string): string {
  const { valueList = [] } = ctrl.loaders[loaderName] ?? {}
  return valueList[1] ?? valueList[0] ?? ''
}

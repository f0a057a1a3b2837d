import type { Row } from '../backend/records'
import { pickUserList } from '../backend/userList'
import type { BasePage } from './BasePage'
import type { Field } from './Field'
import { shownColumn } from './fields'
import { buildLoadQuery, isEnabled } from './loading'
import type { FieldCondition, LoaderInfo } from './metadata'

/** Lets the user choose the record that a field refers to. */
export async function pickRecord(field: Field): Promise<void> {
  const { ctrl, info } = field
  const { dispLoader } = info
  if (info.isReadonly || !dispLoader) return
  const row = await ctrl.app.stage.modal('AutodlgPage', {
    label: shownColumn(dispLoader),
    search: (keyword: string) => searchCandidates(ctrl, dispLoader, keyword),
  })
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
async function searchCandidates(ctrl: BasePage, loader: LoaderInfo, keyword: string): Promise<Row[]> {
  const query = isEnabled(ctrl, loader) && buildLoadQuery(ctrl, loader)
  if (!query) return []
  const filters = (loader.conditionList ?? []).filter(
    (info): info is FieldCondition => typeof info === 'object' && !!info.is4FinderFilter,
  )
  const searched: FieldCondition[] = filters.length
    ? filters
    : [{ colName: shownColumn(loader), ruleType: '[like]' }]
  const found = keyword
    ? searched.map(({ colName, ruleType }) => ({ colName, ruleType, value: keyword }))
    : []
  const { data = [] } = await ctrl.api.selectRx({ ...query, condition: [...query.condition!, ...found] })
  return data
}

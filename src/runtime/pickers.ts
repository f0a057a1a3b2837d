import { textOf, type Condition, type Response, type Row } from '../backend/records'
import { pickUserList } from '../backend/userList'
import type { DeclaredScreen, FormField, LoaderInfo } from './metadata'
import { buildLoadQuery } from './loading'
import { shownColumn } from './words'

/** Lets the user choose the record that a field refers to. */
export async function pickRecord(field: FormField): Promise<void> {
  const { ctrl, info } = field
  const { dispLoader } = info
  if (field.isReadonly || !dispLoader) return
  const row = await ctrl.app.stage.modal('AutodlgPage', {
    label: shownColumn(dispLoader),
    search: (keyword: string) => searchCandidates(ctrl, dispLoader, keyword),
  })
  if (row) choose(field, row)
}

/** Sets a field to a picked record and copies its columns into other fields. Without a record, takes both back. */
export function choose(field: FormField, row?: Row) {
  const { ctrl, info } = field
  const before = field.getObjectValue()
  if (row) field.setObjectValue(row)
  else field.clear()
  for (const [column, name] of Object.entries(info.fieldsMap4Finder ?? {})) {
    // The family's column may name a field that this screen doesn't have.
    const sibling = ctrl.fields.find((other) => other.info.name === name)
    if (!sibling) continue
    const isTyped = !sibling.isHidden && !sibling.isReadonly && sibling.value !== before?.[column]
    if (textOf(row?.[column]) || !isTyped) sibling.value = row ? row[column] : null
  }
}

export async function pickUsers(field: FormField): Promise<void> {
  if (field.isReadonly) return
  const chosen = await pickUserList(field.ctrl.app.stage, field.value)
  if (chosen !== undefined) field.value = chosen
}

/** Returns the rows of a picker that match a keyword. Resolves to undefined without an answer. */
async function searchCandidates(
  ctrl: DeclaredScreen,
  loader: LoaderInfo,
  keyword: string,
): Promise<Response | undefined> {
  const query = buildLoadQuery(ctrl, loader)
  if (!query) return {}
  const own = (loader.conditionList ?? []).filter((info) => 'is4FinderFilter' in info)
  const searched = own.length ? own : [{ colName: shownColumn(loader), ruleType: '[like]' as const }]
  const found = searched.map(({ colName, ruleType }): Condition => ({ colName, ruleType, value: keyword }))
  return ctrl.api.selectRx({
    ...query,
    condition: [...query.condition!, ...(keyword ? found : [])],
  })
}

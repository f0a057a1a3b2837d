import type { SchoolTag } from '../../backend/deployment'
import {
  after,
  departments,
  processAdd,
  processAndRecord,
  processDetail,
  processList,
  processUpdate,
  readonly,
} from '../../runtime'
import { editions } from './editions'

// Electronic official documents. The screen's name decides the edition, not the school that the user is at.

const service = 'srv_oa_elec_doc_dispatching'

/**
 * Only on the dispatch form does a template fill in other fields: as a filter it must not set others, and a returned
 * document keeps its own number.
 */
const fillsNothing = { fieldsMap4Finder: undefined }

export const [dreskElecDocInfoList, dreskElecDocInfoAdd, dreskElecDocInfoDetail, dreskElecDocInfoUpdate] =
  screensOf('dresk')
export const [tavroElecDocInfoList, tavroElecDocInfoAdd, tavroElecDocInfoDetail, tavroElecDocInfoUpdate] =
  screensOf('tavro')
export const [pelmoElecDocInfoList, pelmoElecDocInfoAdd, pelmoElecDocInfoDetail, pelmoElecDocInfoUpdate] =
  screensOf('pelmo')

function screensOf(school: SchoolTag) {
  const edition = editions[school]
  const family = { service, columns: edition.columns, process: 'proc-oa-elec-doc-dispatching' }

  const list = processList({
    ...family,
    title: '电子公文信息',
    detail: `${school}ElecDocInfoDetail`,
    filters: edition.filters.map((name) => [name, fillsNothing]),
    card: {
      head: 'title',
      second: ['category'],
      foot: [after('申请人:', 'create_user'), after('申请时间：', 'create_time')],
    },
  })

  const add = processAdd({
    ...family,
    title: '电子公文新增',
    fields: edition.add,
    lookups: edition.readsDepartments ? { create_dept: departments, post_dept: departments } : {},
  })

  const read = processDetail({
    ...family,
    title: '电子公文信息详情',
    update: `${school}ElecDocInfoUpdate`,
    fields: edition.detail.map((name) => (name === 'file_no' ? [name, { label: '图片' }] : name)),
    approval: processAndRecord,
    actions: edition.hasPreview
      ? {
          officialDetailLink: {
            label: '预览',
            place: 'button',
            look: 'outline',
            disableExpr: ({ record }) => !record.id,
            link: { url: 'OfficialDetail', paramsMap: ({ record }) => ({ id: record.id }) },
          },
        }
      : {},
  })

  const update = processUpdate({
    ...family,
    title: '电子公文编辑',
    key: 'id',
    isSentById: true,
    fields: edition.update.map((name) => [name, name === 'user_disp' ? readonly : fillsNothing]),
    lookups: edition.readsDepartments ? { create_dept: departments } : {},
  })

  return [list, add, read, update] as const
}

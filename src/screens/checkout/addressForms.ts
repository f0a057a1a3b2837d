import {
  finder,
  hidden,
  input,
  ownId,
  ownState,
  plainAdd,
  plainDetail,
  plainUpdate,
  recordsOf,
  yesOrNo,
  type Expression,
} from '../../runtime'
import { addresses as service } from './requests'

// The forms of a receiving address. The checkout's list and the user's own list each have a set of them.

const columns = {
  receive_name: input('收货人', { required: true }),
  contact_way: input('联系方式'),
  regional_code: input('区域编号'),
  regional_name: finder('区域名称', recordsOf('srv_rear_mall_delivery_region_set', 'regional_name'), {
    fieldsMap4Finder: { regional_code: 'regional_code' },
  }),
  delivery_address: input('配送地址'),
  is_default: yesOrNo('是否默认地址'),
}

const family = { service, columns }
const fields = [
  'receive_name',
  'contact_way',
  ['regional_code', hidden],
  'regional_name',
  'delivery_address',
] as const

/** Tells an open checkout to use this address. */
const handToCheckout =
  (idOf: Expression<string | number | undefined, never>): Expression<void, never> =>
  (scope) => {
    const id = idOf(scope)
    if (id) scope.ctrl.app.events.publish('to_cartPayadd_add_address', id)
  }

const saved = ownState((): { id?: string | number } => ({}))

const addForm = (title: string) =>
  plainAdd({
    ...family,
    title,
    fields: [
      'receive_name',
      'contact_way',
      ['regional_code', hidden],
      ['regional_name', { rules: { required: true } }],
      'delivery_address',
      ['is_default', hidden],
    ],
    prefill: { is_default: '否' },
    apply: '保存并使用',
    actions: {
      apply: {
        name: 'add',
        then: [({ ctrl, answer }) => (saved(ctrl).id = answer.ids?.[0]?.id), 'close'],
      },
    },
    onClose: handToCheckout(({ ctrl }) => saved(ctrl).id),
  })

const editForm = (title: string, onClose?: Expression<void, never>) =>
  plainUpdate({ ...family, title, fields, save: '保存', onClose })

const details = (title: string) =>
  plainDetail({
    ...family,
    title,
    fields,
    actions: {
      delete: {
        label: '删除',
        place: 'button',
        look: 'danger',
        permissionService: `${service}_delete`,
        confirm: '确定删除?',
        executor: { service, queryMethod: 'commonDelete', conditionList: [ownId] },
        then: 'close',
      },
    },
  })

export const orderAddressInfoAdd = addForm('收货地址管理新增')
export const orderAddressInfoUpdate = editForm('收货地址管理编辑')
export const orderAddressInfoDetail = details('收货地址管理详情')

export const addressInfoAdd = addForm('地址管理新增')
export const addressInfoUpdate = editForm(
  '地址管理编辑',
  handToCheckout(({ params }) => params.id),
)
export const addressInfoDetail = details('地址管理详情')

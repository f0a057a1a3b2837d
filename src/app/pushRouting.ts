import type { Row } from '../backend/records'
import type { Services } from '../backend/services'
import type { PushExtras } from '../device/device'

/** Stores the push registration id for the login, and opens the screen of a tapped notification. */
export function handlePush({ device: { push }, stored, stage }: Services) {
  push.onTapped((extras) => {
    const target = extras && screenFor(extras)
    if (target) void stage.push(...target)
  })
  push.onReceived((extras) => {
    if (extras?.type === 'o2o' && extras.opt === 'deliver') {
      import('./ring')
        .then(({ ring }) => ring())
        .catch((error) => console.warn('no new-order sound:', String(error)))
    }
  })
  push
    .start()
    .then(() => push.registrationId())
    .then((id) => (id ? stored.set('userPushChannelid', id) : undefined))
    .catch(() => {}) // the app works without push; an earlier registration stays in use
}

/** Which screen a tapped notification opens, and with what. */
export function screenFor(extras: PushExtras): [screen: string, params?: Row] | undefined {
  const { type, opt = '', id, order_code } = extras
  const when = (options: string[], screen: string, params?: Row): [string, Row?] | undefined =>
    options.includes(opt) ? [screen, params] : undefined

  switch (type) {
    case 'news':
      return ['NoteDetailPage', { id, category: '新闻' }]
    case 'anns':
      return ['NoteDetailPage', { id, category: '公告' }]
    case 'notice':
      return ['NoticeDetailPage', { id, category: '通知' }]
    case 'o2o':
      return when(['pay_suc', 'allocation', 'dispatching', 'pack', 'deliver'], 'orderBasicDetail', {
        order_code,
      })
    case 'wallet':
      return when(['balance'], 'WalletIndexPage')
    case 'pke':
      return undefined
    case 'checkingin':
      return when(['knowing'], 'KaoqinDeptListPage') ?? when(['lesson'], 'ShangkeDeptListPage')
    case 'biz':
      return when(['agenda', 'mystart'], 'workManageList')
    default:
      return ['NoticeCommonDetailPage', { content: extras['cn.jpush.android.ALERT'] }]
  }
}

import type { Row } from '../backend/records'
import type { Services } from '../backend/services'
import type { PushExtras } from '../device/device'

/** Opens the screen of a tapped notification, unless nobody is signed in. */
export function handlePush({ device: { push }, stage, stored }: Services) {
  push.onTapped(async (extras) => {
    const target = extras && screenFor(extras)
    // The name stays on the login screen after a password change, and if the phone has lost its secrets.
    if (target && (await stored.get('login_pwd'))) void stage.push(...target)
  })
  push.onReceived((extras) => {
    if (extras?.type === 'o2o' && extras.opt === 'deliver') {
      import('./ring')
        .then(({ ring }) => ring())
        .catch((error) => console.warn('no new-order sound:', String(error)))
    }
  })
}

/**
 * Starts the push service, but only once a user is signed in. The service identifies the phone to a third party and
 * asks for a permission. The law and the app stores forbid both at app start.
 */
export function startPush({ device: { push }, events, session, stored }: Services) {
  const stop = events.subscribe('menu_settled', () => {
    stop()
    push
      .start()
      .then(() => push.registrationId())
      .then(keep)
      .catch(() => {}) // the app works without push; an earlier registration stays in use
  })

  async function keep(id: string) {
    if (!id || id === (await stored.get('userPushChannelid'))) return
    await stored.set('userPushChannelid', id)
    session.distrust() // the next request signs in again, which sends the new id
  }
}

/** Returns the screen that a tapped notification opens, and its parameters. */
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

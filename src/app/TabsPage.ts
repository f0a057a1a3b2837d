import { isAnswered, reading } from '../backend/records'
import { Screen } from '../ui/screen/Screen'

const pollDelay = 60 * 1000

/** The root of the app for a signed-in user: five tabs, and a badge while unread notices exist. */
export class TabsPage extends Screen {
  noticeNum: '1' | '' = ''
  /** False if the school refuses the notices even after a new login. Then another login would not help either. */
  private mayReadNotices = true

  override ionViewDidLoad() {
    this.subscribe('toNotice', () => (this.noticeNum = '1'))
    this.subscribe('noNotice', () => (this.noticeNum = ''))
    this.pollLater()
  }

  private pollLater() {
    this.after(pollDelay, async () => {
      await inUse()
      if (!this.isOver) void this.getNotice()
    })
  }

  private async getNotice() {
    const isWanted = this.asking('notices')
    const unread = reading('srv_mynotice_send', [{ colName: 'info_status', ruleType: 'ne', value: '已读' }], {
      queryMethod: 'selectByUser',
      order: [{ colName: 'sen_time', orderType: 'desc' }],
    })
    const { session } = this.app
    let answer = await this.api.peek(unread)
    // The session has probably expired in the background. Without a new login, the badge would stay hidden.
    const isExpired = answer && !isAnswered(answer) && session.standing === 'unknown'
    if (isExpired && this.mayReadNotices && (await session.autologin())) {
      answer = await this.api.peek(unread)
      this.mayReadNotices = !answer || isAnswered(answer)
    }
    if (!isWanted()) return
    this.noticeNum = answer?.data?.length ? '1' : ''
    if (this.noticeNum) this.app.events.publish('notice_arrived_tolist')
    this.pollLater()
  }
}

/**
 * Waits until the app is in the foreground and the phone is online. In the background nobody sees the badge, and
 * polling all night would send 500 requests. The poll on return also detects an expired session, before the user
 * submits an open form. A phone that has just been woken up may need a second to get online, and a failed poll would
 * clear the badge.
 */
async function inUse() {
  if (globalThis.document?.hidden) await next(document, 'visibilitychange')
  if (globalThis.navigator?.onLine === false) await next(window, 'online')
}

const next = (target: EventTarget, event: string) =>
  new Promise((resolve) => target.addEventListener(event, resolve, { once: true }))

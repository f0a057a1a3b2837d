// All tabs of a browser share one login. An installed app has only one page, and needs none of this.
import { longPatience } from '../backend/http'
import type { Services } from '../backend/services'

/** Starts this page again if another user has signed in elsewhere. Otherwise it would go on in the new user's name. */
export function shareLogin({ session, stored }: Services) {
  // While somebody signs in or out in another tab, this one stands still.
  addEventListener('storage', ({ key, newValue }) => {
    if (key !== 'user_change') return
    session.close()
    stop() // also requests: a late response to a login would make the session of all tabs that of its user
    document.body.inert = true
    // The other tab deletes the value at the end, unless it was closed in the middle of a login.
    setTimeout(() => location.reload(), newValue ? longPatience : 0)
  })

  // After a visit to another website, the back button can show this page as it was left. Browsers such as Firefox don't
  // tell it that another user has signed in meanwhile.
  const user = async () => String(await Promise.all([stored.get('login_school'), stored.get('login_name')]))
  let lastUser: string | undefined
  addEventListener('pagehide', async () => (lastUser = await user()))
  addEventListener('pageshow', async ({ persisted }) => {
    if (persisted && lastUser !== (await user())) location.reload()
  })
}

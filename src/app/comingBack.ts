import type { Services } from '../backend/services'

const longAway = 10 * 60 * 1000

/**
 * Schools forget who was away for long. Whoever comes back is signed in again behind what he sees, so that a form
 * he had begun is not refused, which he could only mend by leaving it.
 */
export function signInOnReturn({ login, stored }: Services) {
  let leftAt = Infinity
  document.addEventListener('visibilitychange', async () => {
    const away = Date.now() - leftAt
    leftAt = document.hidden ? Date.now() : Infinity
    if (away > longAway && (await stored.get('login_pwd'))) await login.autologin()
  })
}

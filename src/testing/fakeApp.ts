// The app for unit tests: the real services over a fake phone, stage and network.
import { onTestFinished } from 'vitest'
import type { SchoolTag } from '../backend/deployment'
import type { Row } from '../backend/records'
import { createServices, type Services } from '../backend/services'
import type { StoredKey } from '../backend/stored'
import type { SysUser } from '../backend/users'
import { NavParams, type Screen } from '../ui/screen/Screen'
import { fakeDevice, type DeviceChanges } from './fakeDevice'
import { fakeNetwork, type Answers } from './fakeNetwork'
import { fakeStage, type Replies } from './fakeStage'
import { settled } from './settled'

export { hold, refusal, rows } from './fakeNetwork'
export { goBackFromWaits } from './fakeStage'
export { settled }

export interface Setup {
  /** The signed-in user; `teacher` by default. With `null`, neither account nor dictionary is known. */
  user?: SysUser | null
  /** The school whose editions of the screens apply; none by default. */
  school?: SchoolTag
  /** By default every request succeeds, without rows. */
  answer?: Answers
  replies?: Replies
  /** The rights that the user lacks; all others are granted. */
  withheld?: string[]
  stored?: Partial<Record<StoredKey, string>>
  device?: DeviceChanges
}

export const teacher: SysUser = { uid: '7', user_number: 'T1', user_disp: '王', user_type: '1' }

export function fakeApp(setup: Setup = {}) {
  const { user = teacher, school, withheld = [] } = setup
  const { stage, ...shown } = fakeStage(setup.replies)
  const network = fakeNetwork(setup.answer)
  const kept = texts({ ...(user && storedAtLogin(user)), login_school: school, ...setup.stored })

  const app = createServices(fakeDevice(kept, setup.device), stage)
  app.api.useSchool(servers)
  Object.assign(app.session, { standing: 'confirmed', doubt: () => false }) // a refused request must not sign in again
  if (user) {
    app.users.user = { ...user }
    app.dictionary.lists.set({})
  }
  app.permissions.servicePermissions.set(
    new Proxy({}, { has: (_, right) => !withheld.includes(String(right)) }),
  )

  /**
   * Opens a screen as the stage does, and waits for its first answers. When the screen closes itself, `seen`
   * gets "closed", or `['closed', result]`.
   */
  async function open<Opened extends Screen>(
    Class: new (app: Services, navParams?: NavParams) => Opened,
    params: Row = {},
  ): Promise<Opened> {
    const screen = new Class(app, new NavParams(params))
    screen.close = async (result) => {
      shown.seen.push(result === undefined ? 'closed' : ['closed', result])
      screen.ionViewDidLeave()
      screen.end()
    }
    onTestFinished(() => screen.end())
    screen.begin()
    screen.ionViewWillEnter()
    await settled()
    return screen
  }

  return { app, open, kept, ...network, ...shown }
}

const servers = {
  name: '',
  number: '',
  sso: 'http://sso',
  url: 'http://main',
  third: 'http://third',
  o2o: 'http://o2o',
  payurl: 'http://pay',
}

function storedAtLogin({ uid, user_number, user_type, user_disp }: SysUser) {
  return { user_id: uid, login_name: user_number, user_number, user_type, user_disp }
}

function texts(values: Row): Record<string, string> {
  const given = Object.entries(values).filter(([, value]) => value != null)
  return Object.fromEntries(given.map(([key, value]) => [key, String(value)]))
}

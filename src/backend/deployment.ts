// The settings of a deployment.

/**
 * One school. Every address is scheme, host and port, without a "/" at the end. For a server on your own computer, write
 * 127.0.0.1: a server at "localhost" is not told who has signed in.
 */
export interface SerInfo {
  /** Users find their school by typing a part of this name. */
  name: string
  number: string
  /** Sign-on: checks the passwords. */
  sso: string
  /** The main server, also for the mall and for payments. */
  url: string
  /** Gates, meters, locks and cards. */
  third: string
  /** Only gets the session: the mall's services are on the main server. */
  o2o: string
  /** The wallet's account and bills. */
  payurl: string
  /** Logo and fallback banner of the home tab; generic ones are used when absent. */
  logoimg?: string
  default_banner?: string
}

/**
 * Your settings, such as `serInfo_Config: [{ name: '东湖学院', … }]`. Each replaces the demo setting with the same name
 * below. They are ignored at addresses like 127.0.0.1, where `npm start` and `npm test` need the demo schools.
 */
const own: Partial<typeof demo> = {}

const page = globalThis.location?.hostname ?? '127.0.0.1' // a unit test has no location
const isDemo = page.startsWith('127.')

const demo = {
  serInfo_Config: [
    {
      ...demoSchool('佩莫大学', 'KESTU', 8711),
      logoimg: '/assets/banner/pelmo.png',
      default_banner: '/assets/banner/banner_pelmo.png',
    },
    {
      ...demoSchool('塔沃学院', 'TAVRO', 8721),
      logoimg: '/assets/banner/tavro.png',
      default_banner: '/assets/banner/banner_tavro.jpg',
    },
    {
      ...demoSchool('德瑞职业学院', 'DRESK', 8731),
      logoimg: '/assets/banner/dresk.png',
      default_banner: '/assets/banner/banner_dresk.png',
    },
  ] as SerInfo[],

  /**
   * Which edition of the screens a school gets: the one with a mark that the school's `number` contains. Marks are in
   * lower case. A school without an edition has no payslips, and its approvers can't open the applications that differ
   * between schools.
   */
  schoolMarks: {
    tavro: ['tavro'],
    pelmo: ['pelmo', 'kestu'],
    dresk: ['dresk'],
  },

  /** Markers in gate QR codes, six hexadecimal digits each. The gate machines must have the same list. */
  acs_qrcode_encryArr: ['3A7F1C', '9B04E2', 'C65D18', '51E9A7', 'F2083B', '7D4CB6'],

  /** The app's App Store page. */
  storeAddress: 'https://apps.apple.com/app/id0000000000',

  /** What the app calls itself in its texts. */
  productName: 'vmq校园APP',

  /** Where users are told to report the loss of their campus card. */
  serviceCentre: 'vmq服务中心',

  /** Shown in the copyright notice. */
  copyrightHolder: '学校信息中心',

  /** The current enrolment year, as the welcome and fee services number it. */
  charge_year: 6,

  /** The enrolment year that is sent with a new student's accommodation fee. */
  fee_enrollment_year: '2018',

  /** Stored with every family member of a new student: the table requires an email, but the form asks for none. */
  familyPlaceholderEmail: 'family@campus.example',

  /** Sent to WeChat as the payer's IP address, which the app doesn't know. */
  fallbackClientAddress: '192.168.1.1',

  /** How long after a manual login the app asks the user to sign in again, in milliseconds. */
  autoLoginLimit: 30 * 24 * 60 * 60 * 1000,
}

export const {
  serInfo_Config,
  schoolMarks,
  acs_qrcode_encryArr,
  storeAddress,
  productName,
  serviceCentre,
  copyrightHolder,
  charge_year,
  fee_enrollment_year,
  familyPlaceholderEmail,
  fallbackClientAddress,
  autoLoginLimit,
} = { ...demo, ...(isDemo ? undefined : own) }

export type SchoolTag = keyof typeof schoolMarks

export const schoolOf = (number?: string) => serInfo_Config.find((school) => school.number === number)

/** Returns a demo school on three ports of this machine. Its cookies work only for a page at the same address. */
function demoSchool(name: string, number: string, port: number): SerInfo {
  const at = (offset: number) => `http://${isDemo ? page : '127.0.0.1'}:${port + offset}`
  return { name, number, sso: at(0), url: at(1), third: at(1), o2o: at(1), payurl: at(2) }
}

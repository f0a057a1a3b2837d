import type { Device } from '../../device/device'
import { isUnset, textOf, type Row } from '../../backend/records'
import { NewDate } from '../../backend/times'
import { isStudent } from '../../backend/users'
import type { Till } from './till'

/** An order number made on the phone, with the description that WeChat shows the payer. */
export interface NumberedOrder {
  order_no: string
  body: string
}

const purposes = { tuition: '学杂费', chongzhi: '充值', pay01: '扫码付' }

/**
 * Creates a new order number. `prefix` is "WW" for payments through WeChat and "WG" for transfers. No number is used
 * twice: the school and WeChat would take the second order for the first.
 */
export async function orderNumber(
  { api, device, notebook, stored, users }: Till,
  prefix: 'WW' | 'WG',
  purpose: keyof typeof purposes,
): Promise<NumberedOrder> {
  const [user_type, user_number, user_disp] = await Promise.all([
    stored.get('user_type'),
    stored.get('user_number'),
    stored.get('user_disp'),
  ])
  const student = isStudent({ user_type }) ? ((await users.ownStudent()) ?? {}) : undefined
  if (student && !Object.keys(student).length) api.presentToast('没有您的学生信息!')
  const payer = { user_number, user_disp, student }
  for (;;) {
    const order = numbered(prefix, purposes[purpose], payer, device.platform, nextSecond())
    const what = `order number ${order.order_no}`
    // A student's order number contains only the last digit of the hour, so the same number can come up again.
    if (await notebook.find(what)) continue
    await notebook.put({ what, until: Date.now() + year })
    return order
  }
}

const year = 365 * 24 * 60 * 60 * 1000
let latest = 0

/** Returns the current time, but at least one second after the last returned one. */
function nextSecond(): Date {
  latest = Math.max(Date.now(), latest + 1000)
  return new Date(latest)
}

interface Payer {
  user_number?: string
  user_disp?: string
  /** The student row, empty when it is missing; staff have none. */
  student?: Row
}

export function numbered(
  prefix: string,
  purpose: string,
  { user_number, user_disp, student }: Payer,
  platform: Device['platform'],
  now: Date,
): NumberedOrder {
  const time = NewDate(1, now)
  const system = platform === 'android' ? 'A' : 'I'
  const plain = `${prefix}T${time}${system}`
  if (!student) return { order_no: plain, body: `${purpose}(${textOf(user_disp)},${user_number})` }
  if (!Object.keys(student).length) return { order_no: plain, body: `${purpose}(账号:${user_number})` }

  const { student_no, ksh, person_name } = student
  const [letter, label, number] = isUnset(student_no) ? ['K', '考生号', ksh] : ['X', '学号', student_no]
  if (isUnset(number)) return { order_no: plain, body: purpose }
  return {
    order_no: `${prefix}${letter}${number}T${time.slice(-5)}${system}`,
    body: `${purpose}(姓名:${textOf(person_name)}-${label}:${number})`,
  }
}

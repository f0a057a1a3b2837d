import type { Page } from '@playwright/test'
import type { Row } from './fixtures'

/** Mocks the reads of a service with `rows`, page by page, for lists that are longer than the demo school's. */
export async function serveTable(page: Page, service: string, rows: Row[], delay = 0) {
  const table = { rows, isDown: false, answers: [] as { rows: number; bytes: number }[] }
  await page.route(/select/, async (route) => {
    // Read from the body, because the payment server's addresses don't contain the service.
    const { serviceName, page: paging } = route.request().postDataJSON() ?? {}
    if (serviceName !== service || !paging) return route.fallback()
    if (table.isDown) return route.abort()
    const { pageNo, rownumber } = paging
    const data = table.rows.slice((pageNo - 1) * rownumber, pageNo * rownumber)
    const json = { state: 'SUCCESS', data, page: { pageNo, rownumber, total: table.rows.length } }
    table.answers.push({ rows: data.length, bytes: Buffer.byteLength(JSON.stringify(json)) })
    await new Promise((goOn) => setTimeout(goOn, delay))
    await route.fulfill({ json })
  })
  return table
}

export const repairService = 'srv_oa_repair_srv_repair_apply_select'

export function repairs(length: number): Row[] {
  return Array.from({ length }, (_, place) => ({
    id: place + 1,
    fault_desc: `第${place + 1}间教室的灯不亮`,
    repair_type: '物业报修',
    repair_location: '3号教学楼',
    user_disp: '王老师',
    contact_name: '王老师',
    contact_phone: '13800000001',
    proc_state: '审批中',
    create_time: '2019-05-10 08:30:00',
  }))
}

export const billService = 'srv_pay_qrcode_trade_record_app_select'

export function bills(length: number): Row[] {
  const bill = { id: null, trade_type: '商城购物', create_time: '2019-05-10 08:30:00' }
  return Array.from({ length }, (_, place) => ({ ...bill, trade_amount: place + 1 }))
}

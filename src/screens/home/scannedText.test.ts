import { expect, it } from 'vitest'
import { errandOf } from './scannedText'

const teacher = { user_id: '1001', user_type: '1' }
const student = { user_id: '2001', user_type: '2' }
const open = (screen: string, params: object) => ({ act: 'open', screen, params })
const say = (text: string) => ({ act: 'say', text })

it.each([
  ['tno=01&signature=abc', open('PayPaymentPage', { tno: '01', signature: 'abc' })],
  ['anything=01&signature=abc', open('PayPaymentPage', { anything: '01', signature: 'abc' })],
  ['tno=02&signature=K1&dev=d', undefined],
  ['tno=03&s=M1&m=12.5', { act: 'pay', merchant_code: 'M1', amount: '12.5' }],
  ['tno=03&s=M1&o=77', { act: 'payOrder', orderId: '77' }],
  ['tno=03&s=M1', say('非法二维码,请谨慎操作!')],
  ...['-1', '0', '0.00', '1.005', '1e3', '0x10', ' 5', ''].map((amount): [string, object] => [
    `tno=03&s=M1&m=${amount}`,
    say('非法二维码,请谨慎操作!'),
  ]),
  ['tno=10&lc=O1', { act: 'collectMeal', order_no: 'O1' }],
  ['tno=10&lc=', say('参数非法,请重试!')],
  ['tno=10&lc', say('参数非法,请重试!')],
  ['tno=10&lc=O1=2', say('参数非法,请重试!')],
  ['tno=20&c=60002001&x=1', open('IcBindingPage', { tno: '20', c: '60002001', x: '1' })],
  ['tno=30&u=2001', open('ReportCode', { user_id: '2001' })],
  ['biz=new_enrol&id=5', open('ReportCode', { step_tch_id: '5', user_id: '1001' })],
  ['PC2018&x=01', open('waybillBasicDetail', { parcel_code: 'PC2018&x=01' })],
  ['pc2018', undefined],
  ['hello', undefined],
  ['https://example.com/', undefined],
])('a code "%s" that a member of staff scans results in %j', (text, errand) => {
  expect(errandOf(text, teacher)).toEqual(errand)
})

it("refuses a student who scans another student's report code", () => {
  expect(errandOf('tno=30&u=2002', student)).toEqual(say('您没有权限操作当前二维码!'))
  expect(errandOf('tno=30&u=2002', {})).toEqual(open('ReportCode', { user_id: '2002' }))
})

import { describe, expect, it } from 'vitest'
import { eq, type Row } from '../../backend/records'
import { fakeApp, hold, refusal, rows, settled, teacher, type Setup } from '../../testing/fakeApp'
import { getFixNum } from './payslip'
import { SalaryDetailPage } from './SalaryDetailPage'
import { SalaryListPage } from './SalaryListPage'

const account = rows({ ...teacher, id_card: '99' })

async function openList(setup: Setup = {}) {
  const fake = fakeApp({
    school: 'pelmo',
    answer: { userService_select: account, srv_fin_salary_info_select: hold },
    ...setup,
  })
  return { ...fake, list: await fake.open(SalaryListPage) }
}

describe('the payslip list', () => {
  it.each([
    ['TAVRO', '学院薪资', []],
    ['KESTU', '薪资', [eq('state', '已发放')]],
    ['DRESK', '薪资', []],
  ])('at %s has the title "%s", and is read by identity-card number', async (login_school, title, more) => {
    const { list, held } = await openList({ stored: { login_school } })
    expect(list.pageTitle).toBe(title)
    expect(held[0]!.query).toEqual({
      serviceName: 'srv_fin_salary_info_select',
      queryMethod: 'select',
      colNames: ['*'],
      condition: [eq('identity_no', '99'), ...more],
      page: { pageNo: 1, rownumber: 10 },
      order: [{ colName: 'salary_time', orderType: 'desc' }],
    })
  })

  it.each<[Setup, string[]]>([
    [{ stored: { login_school: 'OTHER' } }, ['系统标识信息异常或丢失,请重新进入应用!']],
    [{ stored: { login_name: '' } }, ['查询条件异常,请稍候重试,或重新打开app!', 'closed']],
    [{ answer: {} }, ['用户信息查询异常,请稍候在试试!', 'closed']],
    [{ answer: () => rows({ ...teacher, id_card: '' }) }, ['您的身份证号码为空,请联系管理员!', 'closed']],
  ])('reads no payslips with the setup %j', async (setup, told) => {
    const { list, seen, asked } = await openList(setup)
    await list.refreshLoaderNo()
    expect(seen).toEqual(told)
    expect(asked.filter(({ page }) => page)).toEqual([])
  })

  it('reads a failed page again, keeps its rows, and continues after an empty page', async () => {
    const { list, held, toasts } = await openList()
    await held[0]!.release(rows({ id: 1 }))
    for (const answer of [undefined, refusal('结算中'), refusal(), rows({ id: 2 }), rows(), rows()]) {
      void list.refreshUpLoaderNo()
      await settled()
      await held.at(-1)!.release(answer)
    }
    expect(held.map(({ query }) => query.page!.pageNo)).toEqual([1, 2, 2, 2, 2, 3, 4])
    expect(list.payslips.value?.rows).toEqual([{ id: 1 }, { id: 2 }])
    const none = '没有查询到您的相关薪资！'
    expect(toasts).toEqual(['服务器或网络请求异常,请稍候再试!', '结算中', '查询薪资信息异常', none, none])
  })

  it('ignores a page that was superseded by pull-to-refresh, and keeps its rows if a refresh finds none', async () => {
    const { list, held } = await openList()
    await held[0]!.release(rows({ id: 1 }))
    void list.refreshUpLoaderNo()
    void list.refreshLoaderNo()
    await settled()
    await held[2]!.release(rows({ id: 3 }))
    await held[1]!.release(rows({ id: 2 }))
    void list.refreshLoaderNo()
    await settled()
    await held[3]!.release(rows())
    expect(list.payslips.value?.rows).toEqual([{ id: 3 }])
  })
})

describe('a payslip', () => {
  const shown = ({ duiZhao }: SalaryDetailPage): Row =>
    Object.fromEntries(duiZhao.map((line) => [line.desp, getFixNum(line)]))

  it.each([
    ['tavro', '学院薪资详情', 50, { 实发合计: '25.00', 岗位工资: '1.00', 基本工资: '0.00', 备注: '0.00' }],
    ['pelmo', '薪资详情', 34, { 实发工资: '1.00', 应税额: '44.00', 备注: '' }],
    ['dresk', '薪资详情', 34, { 最终实发: '77.00', 岗位工资: '44.00', 备注: '0.00' }],
  ] as const)(
    'at %s shows the columns with the labels of that school',
    async (school, title, count, lines) => {
      const row = { salary_real: 1, gz25: 25, gz44: '44', gz77: 77, gz1: null, remark: '' }
      const payslip = await fakeApp({ school }).open(SalaryDetailPage, row)
      expect([payslip.pageTitle, payslip.duiZhao.length]).toEqual([title, count])
      expect(shown(payslip)).toMatchObject(lines)
    },
  )

  it.each([
    [undefined, { id: 1 }, '系统标识信息异常或丢失,请重新进入应用!', 0],
    ['dresk', {}, '参数异常,请稍后再试!', 34],
  ] as const)('at %s with the row %j says what is missing', async (school, row, told, count) => {
    const { open, seen } = fakeApp({ school })
    expect((await open(SalaryDetailPage, row)).duiZhao).toHaveLength(count)
    expect(seen).toEqual([told])
  })

  it.each([
    ['gz1', '3', '3.00'],
    ['gz1', '0.125', '0.13'],
    ['gz1', '1.005', '1.00'],
    ['gz1', '-12.5', '-12.5'],
    ['gz1', ' .5元', '0.50'],
    ['gz1', '1e3', '1000.00'],
    ['gz25', '12,480.55', '12480.55'],
    ['gz25', '1,012,480', '1012480.00'],
    ['gz1', 'Infinity', 'Infinity'],
    ['gz1', '', '-'],
    ['gz37', '中级', '中级'],
    ['salary_time', '2019-05', '2019-05'],
    ['salary_time', '2019', '2019.00'],
    ['identity_no', '990101198206151013', '990101198206151013'],
    ['remark', '', ''],
  ])('shows %s "%s" as "%s"', (columns, num, text) => {
    expect(getFixNum({ columns, num })).toBe(text)
  })
})

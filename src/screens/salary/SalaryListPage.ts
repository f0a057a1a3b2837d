import { itself } from '../../backend/Fact'
import { desc, eq, reading, type ConditionOf } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { editions, unknownSchool, type Edition } from './editions'
import type { Payslip } from './tables'

/**
 * The user's own payslips, newest first. They are not a `PagedList`: the list has no known end, reads another page only
 * when the user scrolls, and keeps its rows whatever the server answers.
 */
export class SalaryListPage extends Screen {
  edition?: Edition = undefined
  private owner = this.shows(() => this.readOwner(), { as: itself })
  /** The payslips, and the number of the last page that was read. A failed page doesn't count, so it is read again. */
  payslips = this.shows((owner: ConditionOf<'srv_fin_salary_info'>[]) => this.readPage(owner), {
    as: ({ data = [] }) => this.including(data),
    tells: { silence: '服务器或网络请求异常,请稍候再试!', empty: '没有查询到您的相关薪资！' },
    after: this.owner,
  })
  private pageNo = 1

  get pageTitle(): string {
    return this.edition?.title ?? ''
  }

  refreshLoaderNo(): Promise<void> {
    this.pageNo = 1
    return this.payslips.refresh()
  }

  async refreshUpLoaderNo(): Promise<void> {
    if (this.payslips.status === 'loading') return
    this.pageNo = (this.payslips.value?.pageNo ?? 0) + 1
    await this.payslips.refresh()
  }

  onPushDetail(row: Payslip) {
    return this.api.nativeOpenPage('SalaryDetailPage', { ...row })
  }

  /** Returns the conditions for the user's payslips. They have the identity-card number, not the user number. */
  private async readOwner(): Promise<ConditionOf<'srv_fin_salary_info'>[] | undefined> {
    const { stored, login, users } = this.app
    const [loginName, school] = await Promise.all([stored.get('login_name'), login.getSchool()])
    if (!school) return void this.api.mention(unknownSchool)
    const { state } = (this.edition = editions[school])

    const user = await users.loadUser()
    if (user?.id_card && loginName)
      return [eq('identity_no', user.id_card), ...(state ? [eq('state', state)] : [])]
    if (this.isOver) return undefined
    if (!loginName) return void this.leave('查询条件异常,请稍候重试,或重新打开app!')
    return void this.leave(user ? '您的身份证号码为空,请联系管理员!' : '用户信息查询异常,请稍候在试试!')
  }

  private async readPage(owner: ConditionOf<'srv_fin_salary_info'>[]) {
    const { pageNo } = this
    const more = { page: { pageNo, rownumber: 10 }, order: [desc('salary_time')] }
    const answer = await this.api.select(reading('srv_fin_salary_info', owner, more))
    return answer && { ...answer, resultMessage: answer.resultMessage || '查询薪资信息异常' }
  }

  private including(found: Payslip[]): { pageNo: number; rows: Payslip[] } {
    const { pageNo } = this
    const shown = this.payslips.value?.rows ?? []
    return { pageNo, rows: pageNo === 1 && found.length ? found : [...shown, ...found] }
  }
}

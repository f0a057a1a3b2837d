import { desc, eq, reading, says } from '../../backend/records'
import type { ListStatus } from '../../ui/lists/PagedList'
import { Screen } from '../../ui/screen/Screen'
import { editions, unknownSchool, type Edition } from './editions'
import type { Payslip } from './tables'

/**
 * The user's own payslips, the newest first. It is no `PagedList`: it has no end, asks for more only at a scroll,
 * keeps its rows whatever the server answers, and tells each outcome in a toast.
 */
export class SalaryListPage extends Screen {
  edition?: Edition = undefined
  salaryList: Payslip[] = []
  status: ListStatus = 'loading'
  /** Payslips are known by the identity-card number, not by the user number. */
  private id_card = ''
  /** The last page that was answered. One that failed does not count, so it is asked for again. */
  private pageNum = 0

  override async ionViewDidLoad() {
    const { stored, login, users } = this.app
    const isOpen = this.asking('account')
    const [loginName, school] = await Promise.all([stored.get('login_name'), login.getSchool()])
    if (!school) {
      this.status = 'list'
      return this.api.mention(unknownSchool)
    }
    this.edition = editions[school]

    const user = await users.loadUser()
    if (!isOpen()) return
    if (!loginName) return this.leave('查询条件异常,请稍候重试,或重新打开app!')
    if (!user) return this.leave('用户信息查询异常,请稍候在试试!')
    if (!user.id_card) return this.leave('您的身份证号码为空,请联系管理员!')
    this.id_card = user.id_card
    await this.refreshLoaderNo()
  }

  get pageTitle(): string {
    return this.edition?.title ?? ''
  }

  refreshLoaderNo(): Promise<void> {
    return this.getSalaryDataList(1)
  }

  async refreshUpLoaderNo(): Promise<void> {
    if (this.status !== 'loading') await this.getSalaryDataList(this.pageNum + 1)
  }

  onPushDetail(row: Payslip) {
    return this.api.nativeOpenPage('SalaryDetailPage', { ...row })
  }

  private async getSalaryDataList(pageNo: number) {
    if (!this.id_card) return
    const isWanted = this.asking('page')
    const state = this.edition?.state
    const condition = [eq('identity_no', this.id_card), ...(state ? [eq('state', state)] : [])]
    this.status = 'loading'
    const answer = await this.api.post(
      reading('srv_fin_salary_info', condition, {
        page: { pageNo, rownumber: 10 },
        order: [desc('salary_time')],
      }),
    )
    if (!isWanted()) return
    if (!answer) return this.fail('服务器或网络请求异常,请稍候再试!')
    if (!answer.data || says(answer, 'FAILURE')) return this.fail(answer.resultMessage || '查询薪资信息异常')

    this.status = 'list'
    this.pageNum = pageNo
    const rows = answer.data.filter(Boolean)
    if (!rows.length) return this.api.mention('没有查询到您的相关薪资！')
    this.salaryList = pageNo === 1 ? rows : [...this.salaryList, ...rows]
  }

  private fail(reason: string) {
    this.status = 'catch'
    this.api.mention(reason)
  }
}

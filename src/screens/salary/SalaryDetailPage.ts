import { Screen } from '../../ui/screen/Screen'
import { editions, unknownSchool, type Edition } from './editions'
import { linesOf, type SalaryColumn } from './payslip'

/** One payslip in its school's columns. The parameters are the whole row, so nothing is read. */
export class SalaryDetailPage extends Screen<'SalaryDetailPage'> {
  edition?: Edition = undefined

  override async ionViewDidLoad() {
    const school = await this.app.login.getSchool()
    if (!school) return this.api.presentToast(unknownSchool)
    this.edition = editions[school]
    if (!Object.keys(this.navParams.data).length) this.api.presentToast('参数异常,请稍后再试!')
  }

  get pageTitle(): string {
    return this.edition ? `${this.edition.title}详情` : ''
  }

  get duiZhao(): SalaryColumn[] {
    return this.edition ? linesOf(this.navParams.data, this.edition) : []
  }
}

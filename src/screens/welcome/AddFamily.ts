import { isUnset } from '../../backend/records'
import { familyPlaceholderEmail } from '../../backend/deployment'
import { noIdentity } from './information'
import { firstMissing, pick } from './values'
import { WelcomeScreen } from './WelcomeScreen'

const service = 'srv_public_family_member'

const required = {
  full_name: '请填写姓名！',
  relationship: '请填写称谓！',
  occupation: '请填写职业！',
  telephone: '请填写联系方式！',
  postal_address: '请填写联系地址！',
}

const columns = Object.keys(required) as (keyof typeof required)[]

/** Columns that the table requires, but the form doesn't have. */
const placeholders = {
  other_contact: '1',
  healthy_status: '1',
  work_unit: '1',
  email: familyPlaceholderEmail,
}

/** The popover in which a family member is added or changed. `signid` is the student's identity number. */
export class AddFamily extends WelcomeScreen<'AddFamily'> {
  listinfor = this.navParams.data

  private get isEdit() {
    return this.listinfor.queryMethod === 'commonUpdate'
  }

  override ionViewDidLoad() {
    if (isUnset(this.listinfor.signid)) this.api.presentToast(noIdentity)
    else if (!this.isEdit) this.listinfor.is_urgent_contact = '1'
  }

  async applyfn() {
    const missing = firstMissing(this.listinfor, required)
    if (missing) return this.api.presentToast(missing)
    if (isUnset(this.listinfor.signid)) return this.api.presentToast(noIdentity)
    if (await this.whileWriting(this.sendmanger(), '更新中.....')) await this.leave('更新成功！')
  }

  private sendmanger() {
    const { id, signid } = this.listinfor
    const member = pick(this.listinfor, ...columns, 'is_urgent_contact')
    if (this.isEdit) return this.update(service, { id }, member)
    const owned = { ...member, fk_identity_no: signid }
    return this.add(service, { ...owned, ...placeholders }, owned)
  }
}

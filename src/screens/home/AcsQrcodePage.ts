import { acs_qrcode_encryArr } from '../../backend/deployment'
import { eq, reading } from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import { loadUserCard } from '../../campus/people/userCard'

const endArea = 60 * 1000

/** The QR code for the campus gates. It is generated on the phone, so it works offline. */
export class AcsQrcodePage extends Screen {
  createdCode = ''
  /** The gates that the user is registered with. */
  statusList = this.shows(() => this.getBindStatus(), {
    tells: { silence: '请求服务器异常,请稍候在试!', empty: '' },
  })
  private createTime = 0
  private isCreateCode = false

  override ionViewDidLoad() {
    void this.start()
    void loadUserCard(this.app, 'uid')
    this.every(2000, () => void this.qrcodeEndTime())
  }

  override ionViewWillEnter() {
    this.isCreateCode = true
  }

  override ionViewDidLeave() {
    this.isCreateCode = false
  }

  /** Shows a code at once, and replaces it if the server reports that the gates have seen a higher number. */
  private async start() {
    const { stored, users } = this.app
    await this.createAcsQrcode()
    const number = await stored.get('acs_number_seq')
    await users.acsNumberSeq.known()
    if (number !== (await stored.get('acs_number_seq'))) await this.createAcsQrcode()
  }

  private async createAcsQrcode() {
    const { stored } = this.app
    const [user_id, last] = await Promise.all([stored.get('user_id'), stored.get('acs_number_seq')])
    if (!user_id) return
    const number = nextNumber(last)
    this.createTime = Date.now()
    this.createdCode = user_id + oneOf(acs_qrcode_encryArr) + number
    await stored.set('acs_number_seq', number)
  }

  private async qrcodeEndTime() {
    if (this.isCreateCode && Date.now() - this.createTime >= endArea) await this.createAcsQrcode()
  }

  private async getBindStatus() {
    const user_number = await this.app.users.ownNumber()
    if (!user_number || !this.api.thirdUrl) return undefined
    return this.api.post(
      reading('srv_acs_gatemachine_group_bind_record', [eq('user_number', user_number)], { modle: 'third' }),
    )
  }
}

/** Returns the number of the next code. The gates reject a number that they have already seen. */
function nextNumber(last: string | undefined): number {
  return (parseInt(last ?? '') || 1) + 1
}

function oneOf(marks: string[]): string {
  return marks[Math.floor(Math.random() * marks.length)]!
}

import { desc } from '../../backend/records'
import { isStudent } from '../../backend/users'
import { noAnswerToRead } from '../../backend/writes'
import type { Kind } from './kinds'
import { MeterScreen } from './MeterScreen'
import { Valve } from './Valve'

const newest = { order: [desc('create_time')], page: { pageNo: 1, rownumber: 2 } }

/** The meters of the user's room: water and electricity for students, electricity alone for staff. */
export class MeterPage extends MeterScreen {
  meters = {
    冷水表: this.meterOf('冷水表'),
    热水表: this.meterOf('热水表'),
    电表: this.meterOf('电表', {
      more: newest,
      onAnswer: (answer) => {
        if (!answer?.data) this.api.mention('无权限或服务器异常，详情请联系管理员')
        else if (answer.data.length) this.api.mention(answer.resultMessage)
      },
    }),
  }
  valve = new Valve(this, this.meters.热水表)

  get shown(): Kind[] {
    return isStudent(this.app.users.user) ? ['冷水表', '热水表', '电表'] : ['电表']
  }

  override ionViewDidLoad() {
    this.subscribe('paymoney_back', () => void this.user.refresh())
    this.subscribe('hotwater_reload', () => void this.meters.热水表.refresh())
  }

  /** Opens the records of a meter. */
  JumpPage(kind: Kind) {
    const records = {
      冷水表: 'coldWaterMeterManagementList',
      热水表: 'hotwaterMeterManagementList',
      电表: isStudent(this.app.users.user)
        ? 'electornicMeterManagementList'
        : 'electornicMeterManagementStaffList',
    }
    return this.api.nativeOpenPage(records[kind], {})
  }

  /** Opens the control panel of a meter. */
  JumpPage1(kind: Kind) {
    return this.api.nativeOpenPage('MeterPanel', { pagename: this.meters[kind].value?.meter_no, name: kind })
  }

  /** Opens the top-up of a meter. */
  async JumpPage2(kind: Kind) {
    const isKnown = await this.learn(this.meters[kind])
    if (this.meters[kind].status === 'catch') return this.api.presentToast(noAnswerToRead)
    if (!isKnown) return // the user has gone back instead of waiting
    const meter = this.meters[kind].value!
    if (kind === '热水表' && meter.bind_status !== '成功') {
      return this.api.presentToast('您的卡片绑定状态异常,请进入控制面板确认卡片绑定成功再进行充值!')
    }
    if (!Object.keys(meter).length) return this.api.presentToast(`没有查到您的${kind}信息,暂时无法充值!`)
    await this.api.nativeOpenPage('LifePay', { meterNo: meter.meter_no, name: kind, list: { ...meter } })
  }
}

import { adding, reading, textOf } from '../../../backend/records'
import { Screen } from '../../../ui/screen/Screen'
import { sectionsOf } from './sections'
import type { Duty } from '../tables'

/** Emergency help. Recording a call for help and dialling are separate steps, and neither waits for the server. */
export class HelpPage extends Screen {
  private duties = this.shows(() => this.api.post(reading('srv_oa_emergency_help_service_info')))
  /** The codes of the sections that offer "呼叫". */
  calling = new Set<number>()

  get sections() {
    return sectionsOf(this.duties.value ?? [])
  }

  async change(code: number) {
    const message = '您确认现在受到人身、财产、安全的威胁，或需要我们的紧急帮助。'
    if (!(await this.api.alertTips({ title: `校园${code}`, message }))) return
    this.calling.add(code)
    void this.saveHelpRecord(this.dutyOf(code))
  }

  cancel(code: number) {
    this.calling.delete(code)
  }

  calphone(code: number) {
    this.app.device.dialer.callAtOnce(textOf(this.dutyOf(code).help_srv_phone))
  }

  private dutyOf(code: number): Duty {
    return this.sections.find((section) => section.code === code)!.duty
  }

  private async saveHelpRecord({ id, help_srv_name }: Duty) {
    const remark = `${textOf(await this.app.stored.get('login_name'))}进行了求助`
    const answer = await this.api.post(
      adding('srv_oa_emergency_online_help_record', [{ help_srv_id: id, help_srv_name, remark }]),
    )
    this.api.presentToast(answer?.state === 'SUCCESS' ? '求助成功' : '求助失败')
  }
}

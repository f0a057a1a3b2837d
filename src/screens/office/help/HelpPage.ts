import { adding, reading, textOf } from '../../../backend/records'
import { Screen } from '../../../ui/screen/Screen'
import { sectionsOf, type Section } from './sections'

const service = 'srv_oa_emergency_online_help_record'

/** Emergency help. Recording a call for help and dialling are separate steps. Dialling works without a server. */
export class HelpPage extends Screen {
  private duties = this.shows(() => this.api.select(reading('srv_oa_emergency_help_service_info')), {
    // Retries automatically until there is a response, because a user in need should not have to tap "retry".
    onAnswer: (answer) => answer || this.after(5000, () => void this.duties.known()),
  })
  /** The codes of the sections that offer "呼叫". */
  calling = new Set<number>()

  get sections() {
    return sectionsOf(this.duties.value ?? [])
  }

  /** Records a call for help after the user has confirmed it. */
  async change(code: number) {
    const message = '您确认现在受到人身、财产、安全的威胁，或需要我们的紧急帮助。'
    if (!(await this.api.alertTips({ title: `校园${code}`, message }))) return
    this.calling.add(code)
    void this.saveHelpRecord(code)
  }

  cancel(code: number) {
    this.calling.delete(code)
  }

  calphone(code: number) {
    this.app.device.dialer.callAtOnce(textOf(this.sectionOf(code).duty.help_srv_phone))
  }

  private sectionOf(code: number): Section {
    return this.sections.find((section) => section.code === code)!
  }

  /**
   * Sends the record at once with the known data, and without looking for duplicates: in an emergency, a second record
   * is better than a question. The screen isn't locked meanwhile, so that the user can also call.
   */
  private async saveHelpRecord(code: number) {
    const { duty, label } = this.sectionOf(code)
    const remark = `${textOf(await this.app.stored.get('login_name'))}进行了求助`
    const record = {
      help_srv_id: duty.id,
      help_srv_name: this.duties.isKnown ? duty.help_srv_name : label,
      remark,
    }
    const answer = await this.api.post(adding(service, [record]))
    if (answer?.state === 'SUCCESS') this.api.presentToast('求助成功')
    else this.api.presentToast(answer ? '求助失败' : '没有收到答复，求助可能没有送达，请直接呼叫！')
  }
}

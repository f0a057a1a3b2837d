import type { Attempt, Finding } from '../../../backend/attempts'
import { lostRow } from '../../../backend/lostRow'
import { adding, desc, eq, isAnswered, reading, textOf, type Response } from '../../../backend/records'
import type { RowOf } from '../../../backend/tables'
import { write } from '../../../backend/writes'
import { Screen } from '../../../ui/screen/Screen'
import { sectionsOf, type Section } from './sections'

const service = 'srv_oa_emergency_online_help_record'
/** Who asks again later than this needs help again, whatever became of the first call. In milliseconds. */
const sameEmergency = 10 * 60 * 1000

/** Emergency help. Recording a call for help and dialling are separate steps, and dialling waits for no server. */
export class HelpPage extends Screen {
  private duties = this.shows(() => this.api.post(reading('srv_oa_emergency_help_service_info')), {
    // Nobody in need taps a notice first, so a lost answer is asked for until it comes.
    onAnswer: (answer) => answer || this.after(5000, () => void this.duties.known()),
  })
  /** The codes of the sections that offer "呼叫". */
  calling = new Set<number>()

  get sections() {
    return sectionsOf(this.duties.value ?? [])
  }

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

  /** The screen stays open to taps meanwhile: whoever needs help may also call. */
  private async saveHelpRecord(code: number) {
    const isRead = !!(await this.duties.known())
    const { duty, label } = this.sectionOf(code)
    const remark = `${textOf(await this.app.stored.get('login_name'))}进行了求助`
    const record = { help_srv_id: duty.id, help_srv_name: isRead ? duty.help_srv_name : label, remark }
    const { isStored } = await write(this.app, adding(service, [record]), {
      successBy: 'state',
      failureTip: '求助失败',
      once: {
        what: `help ${code}`,
        find: (attempt) => this.findRecord(record, attempt),
        silence: '没有收到答复，求助可能没有送达，请直接呼叫！',
      },
    })
    if (isStored) this.api.presentToast('求助成功')
  }

  private async findRecord(record: RowOf<typeof service>, attempt: Attempt): Promise<Finding<Response>> {
    if (Date.now() - attempt.at > sameEmergency) return 'absent'
    const answer = await this.api.select(
      reading(service, [eq('remark', record.remark)], {
        page: { pageNo: 1, rownumber: 10 },
        order: [desc('create_time')],
      }),
    )
    if (!isAnswered(answer)) return answer && 'unclear'
    const lost = lostRow(answer.data ?? [], record, attempt)
    return typeof lost === 'object' ? { answer: { state: 'SUCCESS' } } : lost
  }
}

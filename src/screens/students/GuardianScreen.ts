import {
  adding,
  changing,
  desc,
  eq,
  reading,
  says,
  type Query,
  type Response,
  type Row,
} from '../../backend/records'
import { Screen } from '../../ui/screen/Screen'
import type { GuardianRecord } from './tables'

declare module '../../backend/events' {
  interface Events {
    /** A guardian was saved or removed. */
    to_student_parent_info_list_ref: void
  }
}

const service = 'srv_information_collection_student_guardians'
const silence = '请求或网络异常，请稍候再试!'

/** The base of the screens that read and write the signed-in student's guardian record. */
export class GuardianScreen extends Screen {
  /** The record's key. When it is missing the user is told, and nothing may be sent. */
  protected async ownUid(): Promise<string | undefined> {
    const uid = (await this.app.users.getSysUserInfo())?.uid
    if (!uid) this.api.presentToast('用户信息异常,请稍候再试!')
    return uid
  }

  /** The student's records, the newest first. Undefined after a failure, and when a later read has begun. */
  protected async readRecords(uid: string): Promise<GuardianRecord[] | undefined> {
    const isWanted = this.asking('record')
    const answer = await this.api.post(
      reading(service, [eq('stu_id', uid)], {
        notCache: true,
        page: { pageNo: 1, rownumber: 10 },
        order: [desc('create_time')],
      }),
    )
    return isWanted() ? this.rowsOf(answer) : undefined
  }

  /** A refusal may come with an empty `data`, which must not pass for "no record yet". */
  protected rowsOf<Found extends Row>(answer: Response<Found> | undefined): Found[] | undefined {
    if (Array.isArray(answer?.data) && !says(answer, 'FAILURE')) return answer.data
    this.api.mention(failureText(answer))
  }

  protected createRecord(uid: string): Promise<boolean> {
    return this.send(adding(service, [{ stu_id: uid }]))
  }

  protected changeRecord(uid: string, columns: GuardianRecord): Promise<boolean> {
    return this.send(changing(service, [eq('stu_id', uid)], columns))
  }

  private async send(query: Query): Promise<boolean> {
    return (await this.write(query, { successBy: 'state', silenceTip: silence })).isStored
  }
}

function failureText(answer: Response | undefined): string {
  return answer ? answer.resultMessage || '操作失败' : silence
}

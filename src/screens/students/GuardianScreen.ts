import { complaintAbout, untold } from '../../backend/Fact'
import {
  adding,
  changing,
  desc,
  eq,
  isAnswered,
  reading,
  type Query,
  type Response,
} from '../../backend/records'
import type { Params } from '../../backend/stage'
import type { Value } from '../../backend/tables'
import type { Outcome } from '../../backend/writes'
import { Screen } from '../../ui/screen/Screen'
import type { GuardianRecord } from './tables'

declare module '../../backend/events' {
  interface Events {
    /** The columns that were stored. Empty if there was no response: the record must then be read again. */
    to_student_parent_info_list_ref: GuardianRecord
  }
}

const service = 'srv_information_collection_student_guardians'
const silence = '请求或网络异常，请稍候再试!'

/** The base of the screens that read and write the signed-in student's guardian record. */
export class GuardianScreen<Name extends keyof Params = 'any screen'> extends Screen<Name> {
  /** Resolves to the record's key. If it is missing, a toast says so, and nothing may be sent. */
  private async ownUid(): Promise<Value> {
    const uid = (await this.app.users.getSysUserInfo())?.uid
    if (!uid) this.api.presentToast('用户信息异常,请稍候再试!')
    return uid
  }

  /** Reads the student's records, newest first. */
  protected async readRecords(isWanted: () => boolean): Promise<Response<GuardianRecord> | undefined> {
    const uid = await this.ownUid()
    if (!uid) return undefined
    const answer = await this.api.select(
      reading(service, [eq('stu_id', uid)], {
        notCache: true,
        page: { pageNo: 1, rownumber: 10 },
        order: [desc('create_time')],
      }),
    )
    if (isWanted()) this.api.mention(complaintAbout(answer, untold))
    // A refusal may have an empty `data`, which must not be taken for "no record yet".
    return isAnswered(answer) && answer.data ? answer : undefined
  }

  protected async createRecord(): Promise<boolean> {
    return !!(await this.send((uid) => adding(service, [{ stu_id: uid }])))?.isStored
  }

  protected async changeRecord(columns: GuardianRecord): Promise<boolean> {
    const outcome = await this.send((uid) => changing(service, [eq('stu_id', uid)], columns))
    if (!outcome) return false
    const { isStored, answer } = outcome
    if (isStored || !answer) {
      this.app.events.publish('to_student_parent_info_list_ref', isStored ? columns : {})
    }
    return isStored
  }

  /** Sends a write. `once` isn't needed, because the screens first read whether there is a record. */
  private async send(queryOf: (uid: Value) => Query): Promise<Outcome | undefined> {
    const uid = await this.ownUid()
    return uid ? this.write(queryOf(uid), { silenceTip: silence, once: false }) : undefined
  }
}

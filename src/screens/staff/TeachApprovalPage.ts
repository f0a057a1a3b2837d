import { changing, eq, type Query } from '../../backend/records'
import { ApprovalForm } from '../../campus/approval/ApprovalForm'

/** The last step of a teacher's leave. It can only be passed, and records how much leave was really taken. */
export class TeachApprovalPage extends ApprovalForm {
  override title = '教工审批'
  override remarkLabel = '说明'
  override proc_result = 'pass'
  protected override readsDecisions = false
  protected decisions = []

  sick_leave_date: string | null = null
  actual_leave_time_days?: string | number = this.opener.mainModel?.leave_days
  /** In hours. */
  actual_leave_time?: string | number = this.opener.mainModel?.leave_duration

  protected override decisionData() {
    return { proc_result: this.proc_result, remark: this.remark }
  }

  protected override serviceData(): Query[] | undefined {
    const proc_instance_no = this.navParams.get('proc_instance_no')
    if (!proc_instance_no) return undefined // an empty condition would change everybody's leave
    const { sick_leave_date, actual_leave_time_days, actual_leave_time } = this
    return [
      changing('srv_hr_daily_leave_apply', [eq('proc_instance_no', proc_instance_no)], {
        sick_leave_date,
        actual_leave_time_days,
        actual_leave_time,
      }),
    ]
  }
}

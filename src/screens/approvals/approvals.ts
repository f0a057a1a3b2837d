import type { SchoolTag } from '../../backend/deployment'
import { ApprovalForm, pass, reject, turn, type PeopleRule } from '../../campus/approval/ApprovalForm'

/** The approval form for most applications. */
export class ApprovalPage extends ApprovalForm {
  override turnRows = { user: '转派给', step: '转派到' }

  protected get decisions() {
    return this.navParams.get('approval_turn_isshow') === 'no' ? [pass, reject] : [pass, reject, turn]
  }
}

/** The green channel has no rejection: an application is returned to the student. */
export class GreenApproval extends ApprovalForm {
  protected override isDecisionRequired = false
  protected decisions = [pass, { key: 'return_to_start', value: '返回开始' }]
}

/** Requests for instructions: the approver names the people who carry them out. */
export class ApprovalRequestInfoPage extends ApprovalForm {
  override turnRows = { step: '转交到' }
  protected decisions = [pass, reject, turn]
  protected override service = 'srv_oa_consult_request_info'
  protected override peopleRules = [executors('user_d3', 5, 4), executors('user_d2', 6)]
}

export class ApprovalCollegeRequestInfoPage extends ApprovalForm {
  override turnRows = { step: '转交到' }
  protected decisions = [pass, reject, turn]
  protected override service = 'srv_oa_college_consult_request_info'
  protected override peopleRules = [
    executors('user_d3', 5, 4),
    executors('user_d4', 8, 7),
    executors('user_d1', 12),
    executors('user_d2', 13),
  ]
}

function executors(column: string, step: number, target?: number): PeopleRule {
  return { column, step, target, on: ['pass', 'turn'], staysShown: true }
}

/** Procurement: the purchasers can be named when the purchase is approved. */
export class ProcUrementApplyApprovalPage extends ApprovalForm {
  override turnRows = { step: '转交到' }
  protected override service = 'srv_fin_procurement_apply'
  protected override peopleRules: PeopleRule[] = [
    { column: 'purchasers', step: 9, on: ['pass'], isOptional: true },
  ]

  protected get decisions() {
    return this.step_no === 10 ? [pass, reject] : [pass, reject, turn]
  }
}

const sealCategories = ['常规类', '证明类文件', '发文类', '对外报送类', '特殊类文件']

/** Use of a seal. At Tavro the approver names the people who apply the seal, and needs no signature. */
export class SealApplyApprovalPage extends ApprovalForm {
  override turnRows = { step: '转交到' }
  protected decisions = [pass, reject, turn]
  protected override service = 'srv_oa_sealmgmt_seal_apply'
  protected override peopleRules: PeopleRule[] = [
    { column: 'user_d1', step: 1, on: ['pass'] },
    { column: 'user_d2', step: 2, on: ['pass'] },
    { column: 'user_d2', step: 2, target: 4, on: ['turn'] },
  ]
  private school?: SchoolTag = undefined

  override async ionViewDidLoad() {
    super.ionViewDidLoad()
    this.school = await this.app.login.getSchool()
  }

  /** The last step, 10, can't be decided on this screen. */
  override get options() {
    return this.step_no === 10 ? [] : super.options
  }

  protected override get isSignatureMissing() {
    return super.isSignatureMissing && !(this.school === 'tavro' && this.proc_result)
  }

  override get people() {
    const isAsked = this.school === 'tavro' && sealCategories.includes(this.opener.mainModel?.apply_category)
    return isAsked ? super.people : undefined
  }
}

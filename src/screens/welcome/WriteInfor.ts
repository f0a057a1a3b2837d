import { deleting, desc, eq, textOf } from '../../backend/records'
import type { RowOf, Service } from '../../backend/tables'
import { isStudent, type SysUser, type Person, type Student } from '../../backend/users'
import { noAnswerToRead } from '../../backend/writes'
import { clothesSizes, noIdentity, required, setBankName, setBankNum } from './information'
import { firstMissing, isGiven, pick } from './values'
import { WelcomeScreen } from './WelcomeScreen'
import type { Entrance, Bank, FamilyMember } from './tables'

const bankService = 'srv_public_bank_account'
const familyService = 'srv_public_family_member'

/** The first online step: contact, body, bank card, family and sizes, which four tables keep. */
export class WriteInfor extends WelcomeScreen {
  stuInfos: Student = {}
  personInfos: Person = {}
  newInfos: Entrance = {}
  /** Here `bank_category` is the bank's name, not its code. */
  bankInfo: Bank = {}
  familyInfos: FamilyMember[] = []
  main_opt: string[] = []
  main_img = ''

  private user: SysUser = {}
  /** Undefined while it is not known whether the student has a bank row. */
  private isAddBankInfo?: boolean

  get canSubmit() {
    return this.navParams.get('isOpt') === 0
  }

  override ionViewDidLoad() {
    const { isOpt, sturegeOnline } = this.navParams.data
    if (isOpt === 1) {
      const { start_time, end_time } = sturegeOnline ?? {}
      this.api.presentToast(`请在${textOf(start_time)} 至 ${textOf(end_time)}完善个人信息！`)
    }
    this.subscribe('add_fimaly_success', () => void this.familyselect())
    void this.showOnceRead(() => this.initfn(), '加载中...')
  }

  async change() {
    const problem = this.problem()
    if (problem) return this.api.presentToast(problem)
    const message = `确认提交个人信息？（修改截止日期：${textOf(this.navParams.get('end_time'))}）`
    if (!(await this.api.alertTips({ message }))) return
    if (await this.whileWriting(this.gopostfn(), '提交中...')) await this.finishStep('保存成功！')
  }

  /** The popover gets a copy, so that after "取消" the list still shows what is stored. */
  async jumpaddpage(member?: FamilyMember) {
    const params = {
      ...member,
      queryMethod: member ? 'commonUpdate' : 'commonAdd',
      signid: this.user.id_card,
    }
    await this.app.stage.popover('AddFamily', params, { cssClass: 'QoxPopover' })
  }

  async isdelete({ id }: FamilyMember) {
    if (!(await this.api.alertTips({ message: '确认删除此条家庭成员信息？' }))) return
    if (!(await this.whileWriting(this.store(deleting(familyService, [eq('id', id)])), '删除中...'))) return
    this.api.presentToast('删除成功！')
    void this.familyselect()
  }

  private async initfn() {
    const school = await this.app.login.getSchool()
    this.main_opt = school ? clothesSizes[school] : []
    this.main_img = school ? `/assets/welcome/${school}_chima.png` : ''

    const user = await this.app.users.loadUser()
    if (!user || !isStudent(user)) {
      this.api.mention(user ? '用户非学生，详情请联系管理员！' : noAnswerToRead)
      return !!user
    }
    this.user = user
    const reads = [this.selectstuinfor(), this.selectpersoninfor(), this.selectnewinfor()]
    void this.familyselect()
    // A retry can bring a lost answer. A refusal may last, and must not bar the first step of the welcome.
    return (await Promise.all(reads)).every(Boolean)
  }

  private async selectstuinfor() {
    const key = pick(this.user, 'user_number')
    const hasAnswer = await this.readRow(
      'srv_stu_student_info_basic_one',
      key,
      '暂无学生基本信息',
      (student) => (this.stuInfos = student),
    )
    const bank = isGiven(this.stuInfos.identity_no) && (await this.selectBankInfo())
    if (bank) this.bankInfo = { ...bank, bank_category: setBankName(bank.bank_category) }
    return hasAnswer
  }

  private selectpersoninfor() {
    const key = pick(this.user, 'user_number')
    return this.readRow(
      'srv_public_person_info_basic_one',
      key,
      '暂无人员信息',
      (person) => (this.personInfos = person),
    )
  }

  private selectnewinfor() {
    const key = pick(this.user, 'uid')
    return this.readRow(
      'srv_stu_new_entrance_info_app',
      key,
      '暂无入学信息信息',
      (entrance) => (this.newInfos = entrance),
    )
  }

  private async readRow<Of extends Service>(
    service: Of,
    key: RowOf<Of>,
    empty: string,
    keep: (row: RowOf<Of>) => void,
  ) {
    const answer = await this.select(service, key)
    keep(this.rowsIn(answer, { empty })?.[0] ?? {})
    return !!answer
  }

  private async selectBankInfo(): Promise<Bank | undefined> {
    const answer = await this.select(bankService, { fk_identity_no: this.stuInfos.identity_no })
    const rows = this.rowsIn(answer, { empty: '' })
    this.isAddBankInfo = rows && !rows.length
    return rows?.[0]
  }

  private async familyselect() {
    const fk_identity_no = this.user.id_card
    if (!isGiven(fk_identity_no)) return
    const members = this.select(familyService, { fk_identity_no }, { order: [desc('create_time')] })
    this.familyInfos = this.rowsIn(await this.latest('family', members), { empty: '' }) ?? this.familyInfos
  }

  /** What the form holds of the entrance, person and bank rows. */
  private get typed() {
    return {
      entrance: pick(this.newInfos, 'clothes_size', 'shoe_size', 'address'),
      person: pick(this.personInfos, 'mobile_phone', 'qq', 'email', 'height', 'weight', 'blood_type'),
      bank: pick(this.bankInfo, 'bank_category', 'bank_account', 'open_bank'),
    }
  }

  private problem(): string | undefined {
    const { entrance, person, bank } = this.typed
    const missing = firstMissing({ ...entrance, ...person, ...bank }, required)
    if (missing) return missing
    if (!isGiven(this.stuInfos.identity_no) || !isGiven(this.user.id_card)) return noIdentity
    if (!this.familyInfos.length) return '请完善家庭成员信息！'
  }

  private async gopostfn(): Promise<boolean> {
    const { entrance, person, bank } = this.typed
    const key = pick(this.user, 'uid')
    return (
      (await this.update('srv_stu_new_entrance_info_app', key, entrance)) &&
      (await this.update('srv_public_person_info_basic', key, person)) &&
      (await this.saveBank({ ...bank, bank_category: setBankNum(bank.bank_category) }))
    )
  }

  private async saveBank(bank: Bank): Promise<boolean> {
    // An update of a row that doesn't exist would succeed and store nothing.
    if (this.isAddBankInfo === undefined) await this.selectBankInfo()
    if (this.isAddBankInfo === undefined) return false
    const key = { fk_identity_no: this.stuInfos.identity_no }
    if (!this.isAddBankInfo) return this.update(bankService, key, bank)
    this.isAddBankInfo = undefined // the insert may arrive although its answer doesn't
    return this.add(bankService, { ...key, ...bank }, key)
  }
}

import { complaintAbout, firstRow, itself, type Fact } from '../../backend/Fact'
import type { SchoolTag } from '../../backend/deployment'
import { deleting, desc, eq, isUnset, textOf } from '../../backend/records'
import type { RowOf, Service, Value } from '../../backend/tables'
import { isStudent, type SysUser, type Person, type Student } from '../../backend/users'
import { noAnswerToRead } from '../../backend/writes'
import { noIdentity, required, setBankName, setBankNum } from './information'
import { firstMissing, pick } from './values'
import { WelcomeScreen } from './WelcomeScreen'
import type { Entrance, Bank, FamilyMember } from './tables'

const bankService = 'srv_public_bank_account'
const familyService = 'srv_public_family_member'

/** The rows of the tables that store the form. */
interface Form {
  student: Student
  person: Person
  entrance: Entrance
  /** Here `bank_category` is the bank's name, not its code. */
  bank: Bank
  /** The school has a row for the student in the tables that the form can only change. */
  hasRows: boolean
}

/** The first online step: contact data, height and weight, bank card, family and clothes sizes, in four tables. */
export class WriteInfor extends WelcomeScreen<'WriteInfor'> {
  school?: SchoolTag = undefined
  private user = this.shows(() => this.app.users.loadUser(), {
    as: itself,
    onAnswer: (user) => {
      if (!isStudent(user)) this.api.mention(user ? '用户非学生，详情请联系管理员！' : noAnswerToRead)
    },
  })
  form: Fact<Form> = this.shows((user) => this.readForm(user), { after: this.user, as: itself })
  familyInfos: Fact<FamilyMember[]> = this.shows(
    async (user) => {
      const fk_identity_no = user?.id_card
      if (!isStudent(user) || isUnset(fk_identity_no)) return { data: [] }
      return this.select(familyService, { fk_identity_no }, { order: [desc('create_time')] })
    },
    { after: this.user, tells: { empty: '' } },
  )
  /** The student's bank row, if there is one: an update of a row that doesn't exist would succeed and store nothing. */
  private storedBank: Fact<Bank | undefined> = this.shows(
    () => this.select(bankService, { fk_identity_no: this.identity_no }),
    { as: firstRow, tells: { empty: '' }, isOnDemand: true },
  )
  private identity_no: Value = undefined

  get canSubmit() {
    return this.navParams.get('isOpt') === 0
  }

  override ionViewDidLoad() {
    const { isOpt, sturegeOnline } = this.navParams.data
    if (isOpt === 1) {
      const { start_time, end_time } = sturegeOnline ?? {}
      this.api.presentToast(`请在${textOf(start_time)} 至 ${textOf(end_time)}完善个人信息！`)
    }
    void this.app.login.getSchool().then((school) => (this.school = school))
  }

  /** Reads the family again, because a member may be stored after the popover was closed. */
  override ionViewWillEnter() {
    if (this.familyInfos.isKnown) void this.familyInfos.refresh()
  }

  async change() {
    const problem = await this.problem()
    if (this.isOver) return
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
      signid: this.user.value?.id_card,
    }
    await this.app.stage.popover('AddFamily', params, { cssClass: 'QoxPopover', backdropDismiss: false })
    void this.familyInfos.refresh() // also after "取消": an earlier save may be stored without a response
  }

  async isdelete({ id }: FamilyMember) {
    if (!(await this.api.alertTips({ message: '确认删除此条家庭成员信息？' }))) return
    const deletion = this.store(deleting(familyService, [eq('id', id)]))
    if (await this.whileWriting(deletion, '删除中...')) this.api.presentToast('删除成功！')
    void this.familyInfos.refresh() // also after a failure
  }

  private async readForm(user?: SysUser): Promise<Form | undefined> {
    if (!isStudent(user)) return { student: {}, person: {}, entrance: {}, bank: {}, hasRows: false }
    const [uid, user_number] = [pick(user!, 'uid'), pick(user!, 'user_number')]
    const [student, person, entrance] = await Promise.all([
      this.readStudent(user_number),
      this.readRow('srv_public_person_info_basic_one', user_number, '暂无人员信息'),
      this.readRow('srv_stu_new_entrance_info_app', uid, '暂无入学信息信息'),
    ])
    const stored = this.storedBank.value
    const bank = stored ? { ...stored, bank_category: setBankName(stored.bank_category) } : {}
    if (!student || !person || !entrance) return undefined
    if (this.lacksIdentity) this.api.mention(noIdentity) // before the student fills in a form that can't be sent
    const hasRows = [person, entrance].every((row) => Object.keys(row).length)
    return { student, person, entrance, bank, hasRows }
  }

  private async readStudent(key: Student) {
    const student = await this.readRow('srv_stu_student_info_basic_one', key, '暂无学生基本信息')
    this.identity_no = student?.identity_no
    if (!isUnset(this.identity_no)) await this.storedBank.refresh()
    return student
  }

  /** Resolves to undefined only without a response. A refusal may be permanent, and must not block the first step. */
  private async readRow<Of extends Service>(service: Of, key: RowOf<Of>, empty: string) {
    const answer = await this.select(service, key)
    this.api.mention(complaintAbout(answer, { empty }))
    return answer && (firstRow(answer) ?? ({} as RowOf<Of>))
  }

  /** The form's values for the entrance, person and bank rows. */
  private get typed() {
    const { entrance, person, bank } = this.form.value!
    return {
      entrance: pick(entrance, 'clothes_size', 'shoe_size', 'address'),
      person: pick(person, 'mobile_phone', 'qq', 'email', 'height', 'weight', 'blood_type'),
      bank: pick(bank, 'bank_category', 'bank_account', 'open_bank'),
    }
  }

  private get lacksIdentity() {
    return isUnset(this.identity_no) || isUnset(this.user.value?.id_card)
  }

  private async problem(): Promise<string | undefined> {
    const { entrance, person, bank } = this.typed
    const missing = firstMissing({ ...entrance, ...person, ...bank }, required)
    if (missing) return missing
    if (this.lacksIdentity) return noIdentity
    if (!(await this.learn(this.familyInfos))) return noAnswerToRead
    if (!this.familyInfos.value?.length) await this.familyInfos.settled() // the first member may just have been added
    if (!this.familyInfos.value?.length) return '请完善家庭成员信息！'
  }

  private async gopostfn(): Promise<boolean> {
    const { entrance, person, bank } = this.typed
    const [key, number] = [pick(this.user.value!, 'uid'), pick(this.user.value!, 'user_number')]
    return (
      (await this.update('srv_stu_new_entrance_info_app', key, entrance)) &&
      (await this.update('srv_public_person_info_basic', key, person)) &&
      (await this.saveBank({ ...bank, bank_category: setBankNum(bank.bank_category) })) &&
      (this.form.value!.hasRows ||
        // Last, so that the rest is stored. Some schools find a person only by the number, others only by the `uid`.
        ((await this.hasRow('srv_public_person_info_basic_one', number, key)) &&
          (await this.hasRow('srv_stu_new_entrance_info_app', key))))
    )
  }

  private async saveBank(bank: Bank): Promise<boolean> {
    const { storedBank } = this
    if (!storedBank.isKnown) await storedBank.refresh()
    if (!storedBank.isKnown) return false
    const key = { fk_identity_no: this.identity_no }
    if (storedBank.value) return this.update(bankService, key, bank)
    storedBank.forget() // without a response, the insert may still be stored
    return this.add(bankService, { ...key, ...bank }, key)
  }
}

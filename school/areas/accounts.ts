// The people of the school: accounts, staff and students.
import { randomUUID } from 'node:crypto'
import { day, lastEnrolment, picture, portrait, Refusal, sameAs, valueOf, type Area, type Ask } from '../area'
import type { Icon } from '../pictures'
import { isStaff, namedIn } from '../owners'
import type { Row } from '../query'

type Person = [number: string, name: string, gender: string, dept: string, mobile: string, id_card: string]

export const staff: Person[] = [
  ['T1001', '王老师', '男', '信息中心', '13800000001', '990101198206151013'],
  ['T1002', '李四', '男', '后勤处', '13800000002', '990101197903081036'],
  ['T1003', '刘芳', '女', '教务处', '13800000003', '990101198504241025'],
  ['T1004', '赵敏', '女', '财务处', '13800000004', '990101198807301048'],
  ['T1005', '孙伟', '男', '后勤处', '13800000005', '990101197605191050'],
  ['T1006', '周静', '女', '学生处', '13800000006', '990101199111021069'],
  ['T1007', '吴强', '男', '保卫处', '13800000007', '990101198302271074'],
  ['T1008', '郑洁', '女', '人事处', '13800000008', '990101198709061087'],
  ['M3001', '陈师傅', '男', '商贸服务中心', '13800003001', '990101198601123012'],
]

export const students: Person[] = [
  ['S2001', '张三', '男', '信息工程系', '13800002001', '990101200509212012'],
  ['S2002', '李娜', '女', '信息工程系', '13800002002', '990101200503142025'],
  ['S2003', '王浩', '男', '信息工程系', '13800002003', '990101200512072030'],
  ['S2004', '陈思雨', '女', '艺术系', '13800002004', '990101200601182047'],
  ['S2005', '刘洋', '男', '艺术系', '13800002005', '990101200408262053'],
  ['S2006', '林小雅', '女', '经济管理系', '13800002006', '990101200506022061'],
  ['S2007', '何晨', '男', '信息工程系', '13800002007', '990101200704122071'],
  ['S2008', '许诺', '女', '经济管理系', '13800002008', '990101200708232083'],
]

/** Students who are admitted but have not arrived yet, so they have no bed. */
export const newStudents = ['S2007', 'S2008']

const majors: Record<string, [id: string, name: string, className: string, icon: Icon]> = {
  信息工程系: ['0101', '软件技术', '软件技术1班', 'codeSlash'],
  艺术系: ['0301', '音乐表演', '音乐表演1班', 'musicalNotes'],
  经济管理系: ['0201', '会计', '会计1班', 'calculator'],
}

/** What the address book shows of a student, and by what it finds them. */
const listed =
  `id uid user_number student_no name person_name gender photo_url dept_name department_id major_id major_name
  class_id class_name enrollment_year create_time`.split(/\s+/)
const listedIn = (row: Row): Row => Object.fromEntries(listed.map((column) => [column, row[column]]))

const offices = ['信息中心', '后勤处', '教务处', '财务处', '学生处', '保卫处', '人事处', '商贸服务中心']
const departments = [...offices, ...Object.keys(majors)]

const people = [...staff, ...students]
export const numberOf = (dept: string) => `D${String(departments.indexOf(dept) + 1).padStart(2, '0')}`
const uidOf = (user_number: string) => user_number.slice(1)
const cardOf = (user_number: string) => `6${uidOf(user_number).padStart(7, '0')}`

export function portraitOf(name: string): string {
  const index = people.findIndex((person) => person[1] === name)
  return portrait(index, people[index]![2])
}

export default (): Area => ({
  tables: {
    userService: {
      rows: people.map(([user_number, user_disp, gender, dept_name, mobile, id_card], index) => ({
        uid: uidOf(user_number),
        user_number,
        user_disp,
        real_name: user_disp,
        gender,
        user_type: user_number.startsWith('S') ? '2' : '1',
        dept_name,
        dept_number: numberOf(dept_name),
        mobile,
        email: `${user_number.toLowerCase()}@campus.example`,
        id_card,
        photo_url: portrait(index, gender),
        card_sid: cardOf(user_number),
        card_no: user_number === 'S2001' ? '' : cardOf(user_number), // 张三 has not bound a card yet
        create_time: day(-400, '09:00'),
      })),
      mine: namedIn('user_number'),
      secret: { id_card: namedIn('user_number') },
      update: changeNumber,
    },
    passwords: { hidden: true, rows: people.map(([user_number]) => ({ user_number, password: '123456' })) },

    srv_public_person_info_basic: {
      rows: people.map(([number, person_name, gender, , homep_hone, identity_no]) => ({
        uid: uidOf(number),
        user_number: number,
        identity_type: '居民身份证',
        identity_no,
        person_name,
        gender,
        homep_hone,
        email: `${number.toLowerCase()}@campus.example`,
        qq: `1000${uidOf(number)}`,
        native_place: '临江市',
        // 许诺 has already entered the personal details, the first step of "线上迎新".
        ...(number === 'S2008' && { mobile_phone: homep_hone, height: '164', weight: '52', blood_type: 'A' }),
      })),
    },
    srv_public_person_info_basic_one: sameAs('srv_public_person_info_basic'),

    srv_stu_student_info_basic: {
      rows: students.map(([user_number, name, gender, dept_name, phone, identity_no], index) => {
        const [major_id, major_name, class_name, icon] = majors[dept_name]!
        const isNew = newStudents.includes(user_number)
        return {
          uid: uidOf(user_number),
          user_number,
          student_no: user_number,
          ksh: `25990101${uidOf(user_number)}`,
          name,
          person_name: name,
          gender,
          nation: '汉族',
          identity_no,
          birth_date: identity_no.replace(/^.{6}(....)(..)(..).*/, '$1-$2-$3'),
          dept_name,
          department_id: numberOf(dept_name),
          major_id,
          major_name,
          class_id: `${major_id}1`,
          class_name,
          enrollment_year: lastEnrolment() + Number(isNew),
          dormitory_id: isNew ? null : gender === '男' ? '1301' : '3205',
          room_name: isNew ? null : gender === '男' ? '1号楼301' : '3号楼205',
          dormitory_bed_no: isNew ? null : String(index + 1),
          phone_card: cardOf(user_number),
          headmaster_name: '刘芳',
          counselor_name: '周静',
          home_phone: phone,
          homep_hone: phone,
          email: `${user_number.toLowerCase()}@campus.example`,
          qq: `1000${uidOf(user_number)}`,
          photo_url: portrait(staff.length + index, gender),
          img_url: picture(icon), // of the major
          create_time: day(-300, '09:00'),
        }
      }),
    },
    // For the address book, everybody reads some columns of all students.
    srv_stu_student_info_basic_one: ({ school, user }) =>
      school.store
        .rows('srv_stu_student_info_basic')
        .map((row) => (isStaff(user) || row.uid === user.uid ? row : listedIn(row))),

    // The public profiles.
    srv_user_disp: ({ school }) =>
      school.store.rows('userService').map(({ id, uid, user_number, user_disp, dept_name }) => ({
        id,
        uid,
        user_number,
        user_disp,
        query_str: `${user_disp} ${user_number} ${dept_name}`,
      })),
    srv_user_public_info: ({ school }) =>
      school.store.rows('userService').map(({ id_card: _, ...visible }) => visible),
  },

  services: {
    // The name typed at the login may also be a mobile or an identity-card number.
    user_forget_password: ({ query, school, setCookie }) => {
      const user = school.accountToSignIn(valueOf(query, 'user_number'))
      if (!user) return { data: [] }
      const id = randomUUID()
      school.asked.set(id, String(user.user_number))
      setCookie?.('asked', id)
      return { data: [{ mobile: masked(user) }] }
    },
    srv_sys_send_message: (ask) => {
      if (ask.data.phone_no !== ask.user.mobile) throw new Refusal('手机号与您登记的不符')
      return sendCode(ask)
    },
  },
  anonymous: ['user_forget_password'],

  paths: {
    '/anonymous/qvtch/authCode': sendCode,
    '/anonymous/qvtch/altpas': (ask) => {
      const { data, school } = ask
      const { user_number, phone_no, verify_code, password } = data
      const user = school.accountToSignIn(user_number)
      if (!user || user !== holderOf(phone_no, ask)) throw new Refusal('用户名与手机号不符')
      if (!password) throw new Refusal('新密码不能为空')
      if (!school.spendCode(user.mobile, verify_code)) throw new Refusal('验证码错误或已失效')
      school.setPassword(user, password)
      return { state: 'SUCCESS', resultMessage: '密码修改成功' }
    },
  },
})

function sendCode(ask: Ask): Row {
  const holder = holderOf(ask.data.phone_no, ask)
  if (!holder) throw new Refusal('手机号未登记')
  ask.school.sendCode(String(holder.mobile))
  return { state: 'SUCCESS', resultMessage: '验证码已发送' }
}

const masked = ({ mobile }: Row) => String(mobile).replace(/^(...).*(?=....)/, '$1****')

/**
 * Returns the user with this phone number. The app knows only the masked number of a user who has forgotten the password,
 * and sends it back. The browser's cookie then tells whose number it is.
 */
export function holderOf(phone_no: unknown, { school, user, cookie }: Ask): Row | undefined {
  if (!phone_no) return undefined
  const asked = school.account(school.asked.get(cookie?.('asked') ?? '')) ?? user
  if ([asked.mobile, masked(asked)].includes(phone_no)) return asked
  return school.store.rows('userService').find(({ mobile }) => mobile === phone_no)
}

/**
 * Refuses a number with which somebody else signs in. Tells the old number: somebody who has found an open phone could
 * otherwise send all later codes to their own.
 */
function changeNumber({ mobile }: Row, changes: Row, { school }: Ask) {
  if (!('mobile' in changes) || changes.mobile === mobile) return
  const accounts = school.store.rows('userService')
  if (changes.mobile && accounts.some((other) => other.mobile === changes.mobile))
    throw new Refusal('该手机号已被其他用户登记')
  if (mobile) school.sendText(String(mobile), '您的登记手机号已经更改。如果不是您本人操作，请联系信息中心。')
}

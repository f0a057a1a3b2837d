// The address book: the staff's entries, and enough people for a department and a class to have a second page.
import { day, lastEnrolment, menu, portrait, type Area } from '../area'
import { numberOf, staff } from './accounts'

const caretakers = [
  '马建国',
  '朱红',
  '胡军',
  '郭秀英',
  '高峰',
  '罗敏',
  '梁志强',
  '宋佳',
  '谢斌',
  '唐丽',
  '韩冬',
]
const classmates = [
  '冯宇',
  '邓欣',
  '曹阳',
  '彭悦',
  '曾博',
  '肖雯',
  '田昊',
  '董琳',
  '袁泽',
  '潘婷',
  '蒋睿',
  '蔡萌',
]

const genderAt = (index: number) => (index % 2 ? '女' : '男')

export default (): Area => {
  const students = classmates.map((name, index) => ({
    uid: String(2901 + index),
    user_number: `S${2901 + index}`,
    name,
    gender: genderAt(index),
    dept_name: '信息工程系',
    photo_url: portrait(index, genderAt(index)),
    create_time: day(-300 - index, '09:00'),
  }))
  const employees = [
    ...staff.map(([number, name, gender, department, mobile]) => ({
      number,
      name,
      gender,
      department,
      mobile,
    })),
    // The caretakers have no accounts, and the last one has no mobile phone.
    ...caretakers.map((name, index) => ({
      number: `T${1901 + index}`,
      name,
      gender: genderAt(index),
      department: '后勤处',
      mobile: name === caretakers.at(-1) ? null : `1380000${1901 + index}`,
    })),
  ]

  return {
    tables: {
      srv_oa_pubinfo_addrbook_info: {
        rows: employees.map(({ number, mobile, ...person }, index) => ({
          ...person,
          person_id: number.slice(1),
          dept_number: numberOf(person.department),
          cellphone_no: mobile,
          phone_no: `8888${number.slice(1)}`,
          email: `${number.toLowerCase()}@campus.example`,
          address: `行政楼${201 + index}`,
          photo_url: portrait(index, person.gender),
        })),
      },

      userService: students.map(({ name, ...student }) => ({
        ...student,
        user_disp: name,
        real_name: name,
        user_type: '2',
        dept_number: numberOf(student.dept_name),
        mobile: `1380000${student.uid}`,
        id_card: `99010120050101${student.uid}`,
      })),
      passwords: students.map(({ user_number }) => ({ user_number, password: '123456' })),
      srv_stu_student_info_basic: students.map((student) => ({
        ...student,
        student_no: student.user_number,
        person_name: student.name,
        department_id: numberOf(student.dept_name),
        major_id: '0101',
        major_name: '软件技术',
        class_id: '01012',
        class_name: '软件技术2班',
        enrollment_year: lastEnrolment(),
      })),
      srv_stu_student_info_basic_year: ({ school }) => {
        const years = school.store.rows('srv_stu_class_info_basic').map((row) => row.enrollment_year)
        return [...new Set(years)].map((enrollment_year) => ({ enrollment_year }))
      },

      userMenuService: [
        menu('通讯录', 'AddressListPage', 'call', { app_seq: 8, for: 'staff' }),
        menu('通讯录', 'AddressListPage', 'call', { app_seq: 110, for: 'students' }),
      ],
    },
  }
}

// Students' leave, and their guardians.
import { day, menu, Refusal, type Area } from '../area'
import { leaveDays } from '../leave'

const leaves = [
  ['S2002', '李娜', '女', '病假', '感冒发烧，需要去校医院输液', '部门审核', -12],
  ['S2003', '王浩', '男', '事假', '回户籍地补办身份证', '领导审批', -14],
  ['S2003', '王浩', '男', '病假', '打篮球扭伤脚踝', '待提交', -20],
  ['S2001', '张三', '男', '事假', '参加省职业技能大赛', '完成', -25],
  ['S2001', '张三', '男', '事假', '想提前一天回家', '拒绝', -42],
] as const

export default (): Area => ({
  tables: {
    srv_stu_daily_student_leave: {
      rows: leaves.map(([number, person_name, gender, leave_type, leave_reason, proc_state, filed]) => ({
        create_user: number,
        create_time: day(filed, '19:10'),
        proc_state,
        uid: number.slice(1),
        student_name: number,
        student_no: number,
        person_name,
        gender,
        dept_name: '信息工程系',
        major_name: '软件技术',
        class_name: '软件技术1班',
        headmaster_uid: '刘芳',
        staff_id: '周静',
        home_phone: `1380000${number.slice(1)}`,
        leave_type,
        leave_reason,
        morning_evening_self_study: '晚自习',
        leave_start_date: day(filed + 1, '08:00'),
        leave_end_date: day(filed + 2, '21:00'),
        leave_days: '2',
        effects_class_hour: '8',
      })),
      people: ['create_user'],
      add(row, { school, user }) {
        if (String(row.uid) !== user.uid) throw new Refusal('只能为本人申请')
        const student = school.store.rows('srv_stu_student_info_basic').find(({ uid }) => uid === row.uid)
        row.person_name = student?.person_name
        row.leave_days = leaveDays(row.leave_days, row.leave_start_date, row.leave_end_date, school)
      },
      update(row, changes, { school }) {
        const { leave_days, leave_start_date, leave_end_date } = { ...row, ...changes }
        changes.leave_days = leaveDays(leave_days, leave_start_date, leave_end_date, school)
      },
    },

    // The other students have no record until they first open the screen.
    srv_information_collection_student_guardians: [
      {
        stu_id: '2002',
        guardians1_name: '李建国',
        guardians1_appellation: '父亲',
        guardians1_identity_card_type: '居民身份证',
        guardians1_identity_no: '990101197802113014',
        entrance_date: day(-300),
        create_time: day(-290, '20:15'),
      },
    ],

    userMenuService: [
      menu('学生请假', 'dailyStudentLeaveList', 'walk', { sys_name: 'STUDENT', app_seq: 6, for: 'students' }),
      menu('学生请假', 'dailyStudentLeaveList', 'walk', { sys_name: 'STUDENT', app_seq: 300, for: 'staff' }),
      menu('家长信息', 'studentParentInfoList', 'people', {
        sys_name: 'STUDENT',
        app_seq: 301,
        for: 'students',
      }),
    ],
  },
  processes: {
    'proc-stu-daily-student-leave': {
      title: '学生请假',
      about: 'leave_reason',
      isReturnedAtFirst: true,
      reasons: { 待提交: '请上传校医院的证明', 拒绝: '考试周不能提前离校' },
    },
  },
  rights: { srv_stu_daily_student_leave_add: (user) => user.user_type === '2' },
})

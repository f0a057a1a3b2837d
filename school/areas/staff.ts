// Staff affairs: leave, business trips, the use of seals, and attendance.
import { day, menu, numbered, options, picture, Refusal, type Area, type Ask } from '../area'
import { leaveDays } from '../leave'
import type { Row } from '../query'
import { staff } from './accounts'

const people = {
  T1001: { user_disp: '王老师', dept_name: '信息中心', dept_number: 'D01' },
  T1002: { user_disp: '李四', dept_name: '后勤处', dept_number: 'D02' },
  T1003: { user_disp: '刘芳', dept_name: '教务处', dept_number: 'D03' },
  T1004: { user_disp: '赵敏', dept_name: '财务处', dept_number: 'D04' },
}
type Person = keyof typeof people

const leaves: [Person, type: string, cause: string, days: number, state: string, filed: number][] = [
  ['T1001', '事假', '参加孩子的家长会', 1, '完成', -30],
  ['T1001', '调休', '迎新期间周末值班，申请调休', 1, '待提交', -18],
  ['T1001', '外出公干', '到兄弟院校交流机房建设', 2, '拒绝', -45],
  ['T1003', '年休假', '回老家探望父母，课程已与同事调换', 3, '部门审核', -12],
  ['T1004', '病假', '急性肠胃炎，医生建议休息', 2, '销假', -15],
]

const trips: [Person, area: string, cause: string, by: string, state: string, filed: number][] = [
  ['T1003', '南京', '参加教学管理研讨会', '火车', '部门审核', -13],
  ['T1001', '杭州', '考察数据中心建设方案', '其他', '待提交', -16],
  ['T1001', '北京', '参加教育信息化年会', '飞机', '完成', -28],
  ['T1004', '上海', '参加财务制度培训', '火车', '完成', -35],
  ['T1001', '成都', '参观智慧校园展览', '飞机', '拒绝', -50],
]

const seals = ['学校公章', '合同专用章', '财务专用章', '教务处公章']

const sealUses: [Person, seal: number, name: string, category: string, state: string, filed: number][] = [
  ['T1003', 4, '学生在读证明', '证明类文件', '部门审核', -14],
  ['T1001', 1, '信息化建设年度报告', '对外报送类', '完成', -26],
  ['T1001', 2, '网络维保合同', '常规类', '待提交', -17],
  ['T1004', 3, '经费使用说明', '特殊类文件', '拒绝', -40],
]

const reports = staff.flatMap(([user_number], person) =>
  Array.from({ length: 92 }, (_, index) => ({ user_number, ago: index + 1, turn: index + 1 + person * 5 })),
)

export default (): Area => {
  const attendance = reports.map(reportOf)
  return {
    tables: {
      srv_hr_daily_leave_apply: {
        rows: leaves.map(([applicant, leave_type, leave_cause, leave_days, proc_state, filed]) => ({
          ...filedBy(applicant, proc_state, filed),
          applicant,
          apply_name: `${people[applicant].user_disp}的请假申请`,
          leave_type,
          leave_cause,
          leave_days,
          leave_duration: leave_days * 8,
          leave_begin_time: day(filed + 2, '08:30'),
          leave_end_time: day(filed + 1 + leave_days, '17:30'),
        })),
        add: (row, ask) => countDays(row, ask),
        update: (row, changes, ask) => countDays(changes, ask, { ...row, ...changes }),
      },

      srv_oa_business_trip: {
        // The traveller is stored as a user number, without a name.
        rows: trips.map(([trip_users, trip_area, trip_cause, trip_transprot, proc_state, filed], index) => ({
          create_user: trip_users,
          create_time: day(filed, '09:40'),
          proc_state,
          apply_no: numbered('BT', index + 1),
          trip_range: '国内出差',
          trip_users,
          applicant_dept: people[trip_users].dept_name,
          trip_begin_time: day(filed + 5, '08:00'),
          trip_end_time: day(filed + 8, '20:00'),
          trip_area,
          passing_place: trip_transprot === '火车' ? '徐州' : null,
          together_action: trip_transprot === '飞机' ? 'T1002' : null,
          trip_cause,
          trip_transprot,
          other_transprot: trip_transprot === '其他' ? '学校公务车' : null,
          prepaid_flag: trip_transprot === '飞机' ? '是' : '否',
          prepaid_amount: trip_transprot === '飞机' ? '3000' : null,
        })),
        add: (row) => (row.apply_no = numbered('BT', row.id)),
      },

      srv_oa_sealmgmt_seal_info: seals.map((seal_name, index) => ({ id: index + 1, seal_name })),
      srv_oa_sealmgmt_seal_apply: {
        rows: sealUses.map(([using_user, seal_id, apply_name, apply_category, proc_state, filed]) => ({
          ...filedBy(using_user, proc_state, filed),
          seal_id,
          seal_name: seals[seal_id - 1],
          apply_name,
          apply_category,
          apply_reason: `${apply_name}需加盖印章后提交`,
          seal_count: '2',
          file_no: 'F-seal',
          using_user,
          using_dept_id: people[using_user].dept_name,
          using_user_category: '1',
          using_time: day(filed + 3, '14:00'),
          dept_class: '行政处/中心',
        })),
        people: ['create_user'],
        add(row, { school, user }) {
          const seal = school.store.rows('srv_oa_sealmgmt_seal_info').find(({ id }) => id == row.seal_id)
          if (!seal) throw new Refusal('请选择要使用的公章')
          const { dept_name, dept_number } = user
          const { user_disp } = school.account(row.using_user) ?? user
          Object.assign(row, { seal_name: seal.seal_name, user_disp, dept_name, dept_number })
        },
      },
      srv_qvfile_service: [{ file_no: 'F-seal', src_name: '用章材料.png', fileurl: picture('documentText') }],
      srv_sys_dictionary: options('userType', { 1: '教工', 2: '学生' }),

      srv_hr_attendance_day_report: attendance,
      srv_hr_attendance_info_record: attendance.flatMap(punchesOf),

      userMenuService: [
        menu('教工请假', 'tchQingjiaInfoList', 'cafe', { sys_name: 'HR', app_seq: 6, for: 'staff' }),
        menu('出差申请', 'businessTripInfoList', 'airplane', { sys_name: 'HR', app_seq: 201, for: 'staff' }),
        menu('用章申请', 'sealApplyList', 'ribbon', { sys_name: 'HR', app_seq: 202, for: 'staff' }),
        menu('我的考勤', 'Attendance', 'time', { sys_name: 'HR', app_seq: 203, for: 'staff' }),
      ],
    },

    processes: {
      // The app recognises the step "销假", the end of a leave, by its number.
      'proc-hr-daily-leave-apply': {
        title: '教工请假',
        about: 'leave_cause',
        reasons: { 待提交: '请写明加班的日期', 拒绝: '去外地请走出差申请' },
        steps: { 1: '部门审核', 5: '销假' },
      },
      'proc-oa-business-trip': {
        title: '出差申请',
        about: 'trip_cause',
        isReturnedAtFirst: true,
        reasons: { 待提交: '请写明考察的单位和日程', 拒绝: '本学期的差旅经费已经用完' },
      },
      'proc-oa-sealmgmt-seal-apply': {
        title: '用章申请',
        about: 'apply_reason',
        reasons: { 待提交: '请上传合同全文', 拒绝: '请先由财务处审核内容' },
      },
    },
  }
}

function filedBy(create_user: Person, proc_state: string, days: number): Row {
  return { ...people[create_user], create_user, proc_state, create_time: day(days, '09:40') }
}

/** Corrects the length of a leave in an application, or in its `changes`. */
function countDays(changes: Row, { school }: Ask, leave = changes) {
  const { leave_days, leave_begin_time, leave_end_time } = leave
  changes.leave_days = leaveDays(leave_days, leave_begin_time, leave_end_time, school)
  changes.leave_duration = Number(changes.leave_days) * 8 || null
}

const employeeId = (user_number: unknown) => `E${String(user_number).slice(1)}`

/**
 * Returns one day's attendance. Some days have a late arrival, an early departure or an absence; weekends have no
 * flags.
 */
function reportOf({ user_number, ago, turn }: (typeof reports)[number]): Row {
  const attendance_date = day(-ago)
  const isWeekend = new Date(attendance_date).getUTCDay() % 6 === 0
  const flag = (every: number) => (isWeekend ? null : Number(turn % every === 3))
  return {
    user_number,
    employee_id: employeeId(user_number),
    attendance_date,
    is_late_1st: flag(8),
    is_leave_early_1st: flag(13),
    is_absenteeism: isWeekend ? null : Number(turn % 19 === 5),
  }
}

function punchesOf({
  employee_id,
  attendance_date,
  is_late_1st,
  is_leave_early_1st,
  is_absenteeism,
}: Row): Row[] {
  if (is_absenteeism !== 0) return []
  const punches = [
    [is_late_1st ? '08:52:10' : '08:16:42', '有效'],
    ['12:03:27', '无效'],
    [is_leave_early_1st ? '16:41:05' : '17:38:19', '有效'],
  ]
  return punches.map(([time, state]) => ({
    employee_id,
    attendance_date,
    attendance_time: `${attendance_date} ${time}`,
    state,
  }))
}

import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_hr_attendance_day_report:
      | 'user_number' | 'employee_id' | 'attendance_date' | 'is_late_1st' | 'is_leave_early_1st'
      | 'is_absenteeism'
    srv_hr_attendance_info_record: 'employee_id' | 'attendance_date' | 'attendance_time' | 'state'
    srv_hr_daily_leave_apply:
      | 'user_disp' | 'dept_name' | 'dept_number' | 'applicant' | 'apply_name' | 'leave_type' | 'leave_cause'
      | 'leave_days' | 'leave_duration' | 'leave_begin_time' | 'leave_end_time' | 'sick_leave_date'
      | 'actual_leave_time_days' | 'actual_leave_time'
  }
}

/** The attendance of one user on one day. */
export type Report = RowOf<'srv_hr_attendance_day_report'>

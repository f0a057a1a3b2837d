import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_tch_classroom_take_up_info:
      | 'date' | 'campus_no' | 'building_no' | 'building_layer' | 'classroom_no' | 'classroom_name'
      | `j${number}`
    srv_tch_space_info:
      | 'campus_no' | 'campus_name' | 'building_no' | 'building_name' | 'building_layer' | 'classroom_no'
      | 'classroom_name'
    srv_tch_timetable_dept: 'enrollment_year' | 'dept_number' | 'dept_name' | 'total_number'
    srv_tch_current_tchweek: 'calendar_date' | 'tch_week' | 'sch_year' | 'sch_semester'
    srv_tch_current_week_teacher_schedule:
      | 'user_number' | 'cur_date' | 'tch_week' | 'school_year' | 'school_term' | 'course_section'
      | 'class_no' | 'teacher_id'
      | 'monday' | 'tuesday' | 'wednesday' | 'thursday' | 'friday' | 'saturday' | 'sunday'
    srv_tch_app_current_week_personal_schedule: Tables['srv_tch_current_week_teacher_schedule']
    srv_tch_current_week_class_schedule: Tables['srv_tch_current_week_teacher_schedule'] | 'query_class_no'
    srv_tch_current_week_teacher_schedule_detail:
      | 'teacher_id' | 'day_of_week' | 'cur_date' | 'course_section' | 'course_name' | 'classroom_name'
      | 'week_section' | 'teacher_name'
    srv_tch_current_week_personal_schedule_detail:
      | Tables['srv_tch_current_week_teacher_schedule_detail'] | 'query_class_no'
    srv_tch_semester_class_schedule:
      | 'user_number' | 'school_year' | 'school_term' | 'course_name' | 'teacher_name' | 'credit'
      | 'class_people_number' | 'kebiao' | 'fileurl'
    srv_rear_score_score_input: 'course_name' | 'overall_results' | 'course_credit'
    srv_rear_score_score_input_detail: 'school_year' | 'semester' | 'course_credit_total'
  }
}

export type RoomOnDay = RowOf<'srv_tch_classroom_take_up_info'>
/** A place. It has only some columns if the read has grouped by them. */
export type Place = RowOf<'srv_tch_space_info'>
export type Semester = RowOf<'srv_public_calendar_semester_setting'>
/** The grade of a course. */
export type Grade = RowOf<'srv_rear_score_score_input'>
/** The credits of a term. */
export type Credits = RowOf<'srv_rear_score_score_input_detail'>
/** A band of sections in a week's timetable, such as "1-2节". */
export type Band = RowOf<'srv_tch_current_week_class_schedule'>

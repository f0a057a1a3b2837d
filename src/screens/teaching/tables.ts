declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_tch_classroom_take_up_info:
      | 'date' | 'campus_no' | 'building_no' | 'building_layer' | 'classroom_no' | 'classroom_name'
    srv_tch_space_info:
      | 'campus_no' | 'campus_name' | 'building_no' | 'building_name' | 'building_layer' | 'classroom_no'
      | 'classroom_name'
    srv_tch_timetable_dept: 'enrollment_year' | 'dept_number' | 'dept_name' | 'total_number'
    srv_public_calendar_semester_setting: 'begin_time' | 'end_time'
    srv_tch_current_tchweek: 'calendar_date' | 'tch_week' | 'sch_year' | 'sch_semester'
    srv_tch_semester_class_schedule:
      | 'user_number' | 'school_year' | 'school_term' | 'course_name' | 'teacher_name' | 'credit'
      | 'class_people_number' | 'kebiao' | 'fileurl'
  }
}

export {}

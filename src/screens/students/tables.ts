declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_information_collection_student_guardians: 'stu_id' | 'entrance_date'
  }
}

export {}

import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_information_collection_student_guardians:
      | 'stu_id' | `guardians${1 | 2}_${'name' | 'appellation' | 'identity_card_type' | 'identity_no'}`
      | 'stu_name' | 'stu_no' | 'approved_student_no' | 'student_card_type' | 'approved_document_type'
      | 'stu_identity_no' | 'approval_certificate_number' | 'whether_incumbency' | 'entrance_date'
  }
}

/** A student's guardians, and the identity data that the student confirms. */
export type GuardianRecord = RowOf<'srv_information_collection_student_guardians'>

import type { RowOf } from '../../backend/tables'

declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_fin_salary_info:
      | 'salary_no' | 'salary_time' | 'state' | 'user_disp' | 'dept_name' | 'dept_number' | 'identity_no'
      | 'remark' | 'salary_real' | `gz${number}`
  }
}

export type Payslip = RowOf<'srv_fin_salary_info'>

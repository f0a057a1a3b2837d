declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_fin_salary_info:
      | 'salary_no' | 'salary_time' | 'state' | 'user_disp' | 'dept_name' | 'dept_number' | 'identity_no'
      | 'remark' | 'gz1' | 'gz2' | 'gz8' | 'gz18' | 'gz19' | 'gz20' | 'gz24' | 'salary_real' | 'gz37' | 'gz10'
      | 'gz48' | 'gz15' | 'gz16' | 'gz23' | 'gz25' | 'gz40' | 'gz44' | 'gz50' | 'gz57' | 'gz60' | 'gz51'
      | 'gz69' | 'gz76' | 'gz39' | 'gz77'
  }
}

export {}

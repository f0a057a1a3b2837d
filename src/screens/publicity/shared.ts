import { after, departments, hidden, input, people, peopleOnDemand, text, user } from '../../runtime'
import type { Behaviour, Rules } from '../../runtime'

// Shared by the applications for LED screens and for news coverage.

/** The suffix in the names of a school's screens. */
export type School = 'Pelmo' | 'Tavro' | 'Dresk'

/** The two numbers are stored; the server adds the names. */
export const applicantColumns = {
  applicant_id: user('申请人姓名', peopleOnDemand),
  user_disp: text('申请人姓名'),
  apply_dept_id: input('申请部门名称'),
  dept_name: text('申请部门名称', { sends: 'never' }),
}

/** The names of the applicant and the department in a stored application. An edit also sends back their numbers. */
export const applicantNames = ['user_disp', 'dept_name'] as const
export const editedApplicant = [
  ['applicant_id', hidden],
  ['apply_dept_id', hidden],
  ...applicantNames,
] as const

/** People apply for themselves and their own department. */
export const prefill: Behaviour<keyof typeof applicantColumns>['prefill'] = {
  applicant_id: ({ user }) => user,
  apply_dept_id: ({ user }) => user.dept_number,
  dept_name: ({ user }) => user.dept_name,
}

export const applicantLookups = { applicant_id: people, apply_dept_id: departments }

export const cardOf = <const Head extends string, const Line extends string>(head: Head, line: Line) => ({
  head,
  second: [line] satisfies [unknown],
  foot: [after('申请人:', 'user_disp'), after('申请时间:', 'create_time')] satisfies [unknown, unknown],
})

/** Makes a field required, with its own message. Some messages begin with a space. */
export const requiredWith = (message: string): Rules => ({ required: true, messages: { required: message } })

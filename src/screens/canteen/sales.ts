/** Returns the message for an invalid range of days, or undefined if it is valid. */
export function objectionTo(start_date?: string | null, end_date?: string | null): string | undefined {
  if (!start_date) return '开始时间不能为空'
  if (!end_date) return '结束时间不能为空'
  return start_date > end_date ? '开始时间不能大于结束时间' : undefined
}

import type { Duty } from '../tables'

export interface Section {
  code: number
  label: string
  /** The duty service's row; only a default number until the server has sent one. */
  duty: Duty
}

const services = [
  { code: 110, type: '警务', label: '值班警务室', defaultPhone: '88888110' },
  { code: 119, type: '消防', label: '值班消防部', defaultPhone: '88888119' },
  { code: 120, type: '医务', label: '值班医务室', defaultPhone: '88888120' },
]

/** The last row of each kind wins. Whatever the server says, every section has a number to call. */
export function sectionsOf(duties: Duty[]): Section[] {
  return services.map(({ code, type, label, defaultPhone }) => {
    const duty = duties.findLast((row) => row?.help_srv_type === type)
    return { code, label, duty: { ...duty, help_srv_phone: duty?.help_srv_phone || defaultPhone } }
  })
}

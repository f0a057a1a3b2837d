import type { Duty } from '../tables'

export interface Section {
  code: number
  label: string
  /** The row of the service on duty. Until it is read, it contains only a default phone number. */
  duty: Duty
}

const services = [
  { code: 110, type: '警务', label: '值班警务室', defaultPhone: '88888110' },
  { code: 119, type: '消防', label: '值班消防部', defaultPhone: '88888119' },
  { code: 120, type: '医务', label: '值班医务室', defaultPhone: '88888120' },
]

/** Returns the sections. The last row of each type wins. If it has no phone number, a default one is used. */
export function sectionsOf(duties: Duty[]): Section[] {
  return services.map(({ code, type, label, defaultPhone }) => {
    const duty = duties.findLast((row) => row?.help_srv_type === type)
    return { code, label, duty: { ...duty, help_srv_phone: duty?.help_srv_phone || defaultPhone } }
  })
}

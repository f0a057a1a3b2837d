/** A school's edition of the app. It is part of the names of screens that differ between schools. */
export type Edition = 'pelmo' | 'tavro' | 'dresk'

export interface SchoolInfo {
  edition: Edition
  number: string
  name: string
  /** The port of the sign-on server. The business and the payment server have the next two. */
  port: number
}

export const schools: [SchoolInfo, ...SchoolInfo[]] = [
  { edition: 'pelmo', number: 'KESTU', name: '佩莫大学', port: 8711 },
  { edition: 'tavro', number: 'TAVRO', name: '塔沃学院', port: 8721 },
  { edition: 'dresk', number: 'DRESK', name: '德瑞职业学院', port: 8731 },
]

/** What the names of a school's own screens are made of. */
export type Edition = 'pelmo' | 'tavro' | 'dresk'

export interface SchoolInfo {
  edition: Edition
  number: string
  name: string
  /** Of the sign-on server; the business and the payment server have the next two. */
  port: number
}

export const schools: [SchoolInfo, ...SchoolInfo[]] = [
  { edition: 'pelmo', number: 'KESTU', name: '佩莫大学', port: 8711 },
  { edition: 'tavro', number: 'TAVRO', name: '塔沃学院', port: 8721 },
  { edition: 'dresk', number: 'DRESK', name: '德瑞职业学院', port: 8731 },
]

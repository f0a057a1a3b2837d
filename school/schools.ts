export interface SchoolInfo {
  number: string
  name: string
  /** Of the sign-on server; the business and the payment server have the next two. */
  port: number
}

export const schools: [SchoolInfo, ...SchoolInfo[]] = [
  { number: 'KESTU', name: '佩莫大学', port: 8711 },
  { number: 'TAVRO', name: '塔沃学院', port: 8721 },
  { number: 'DRESK', name: '德瑞职业学院', port: 8731 },
]

/** A fixed line with or without its area code, or a mobile number. */
export const phone = {
  regex: String.raw`((\d{4}-|\d{3}-|\d{3}|\d{4})?(\d{8}|\d{7})|^(\d{3}-|\d{3}|\d{4}|\d{5}|\d{6}|\d{7}|\d{8})?(1[3|4|5|7|8][0-9]{9})$)`,
  words: '手机号码或固定电话',
}

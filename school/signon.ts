// The sign-on server: passwords and sessions.
import { randomInt, randomUUID } from 'node:crypto'
import { Refusal, type Row } from './query'
import { triesOf, type School } from './school'
import { Bytes, type Visit } from './visit'

export function signOn(visit: Visit): Row | Bytes {
  const serve = services[visit.url.pathname]
  if (!serve) throw new Refusal(`地址不存在：${visit.url.pathname}`)
  return serve(visit)
}

const services: Record<string, (visit: Visit) => Row | Bytes> = {
  '/qvsyslogin'({ school, query, setCookie }) {
    const user = school.accountToSignIn(query.user_number)
    if (!user || !isPasswordOf(user, query.pwd, school)) throw new Refusal('用户名或密码错误')
    const session = school.signIn(user)
    setCookie('session', session)
    const otherInfo = { dev_token: query.dev_token || randomUUID() }
    return { state: 'SUCCESS', resultMessage: '登录成功', qvssocookieid: session, otherInfo }
  },

  '/qvsysexit'({ school, user, cookie }) {
    if (!user.user_number) throw new Refusal('您还没有登录或登录已失效')
    school.sessions.delete(cookie('session') ?? '')
    return { state: 'SUCCESS', resultMessage: '退出成功' }
  },

  '/modifyPwd'({ school, query, user, cookie }) {
    if (!user.user_number) throw new Refusal('您还没有登录或登录已失效')
    if (!isPasswordOf(user, query.pwd, school)) throw new Refusal('旧密码错误')
    if (!query.newpwd) throw new Refusal('新密码不能为空')
    school.setPassword(user, query.newpwd, cookie('session'))
    return { state: 'SUCCESS', resultMessage: '修改成功' }
  },

  '/verificationCode'({ school, setCookie }) {
    const text = Array.from({ length: 4 }, () => 'ABCDEFGHJKMNPQRSTUVWXY3456789'[randomInt(29)]).join('')
    const id = randomUUID()
    school.pictureCodes.set(id, text)
    setCookie('code', id)
    return new Bytes('image/svg+xml', pictureOf(text))
  },

  '/resetpwd'({ school, query, cookie }) {
    const picture = cookie('code') ?? ''
    const text = school.pictureCodes.get(picture)
    if (!text || !school.guess(`picture ${picture}`, text === String(query.verificationCode).toUpperCase()))
      throw new Refusal('验证码错误')
    const { id_card, real_name } = query
    const user = school.accountToSignIn(id_card)
    const isHolder = !!user && user.id_card === id_card && user.real_name === real_name
    // Also counted by the name: a number has only a few digits that nobody can know from the birthday.
    const guesses = [id_card, real_name].map((known) => school.guess(`holder of ${known}`, isHolder))
    if (!guesses.every(Boolean)) throw new Refusal('身份证号码与姓名不符')
    school.pictureCodes.delete(picture)
    school.setPassword(user!, String(user!.id_card).slice(-6))
    return { state: 'SUCCESS', resultMessage: '密码重置成功' }
  },
}

const isPasswordOf = (user: Row, pwd: unknown, school: School) =>
  school.guess(triesOf(user), school.passwordOf(user).password === pwd)

function pictureOf(text: string): string {
  const letters = [...text].map((letter, index) => {
    const [x, y, turn] = [14 + index * 24, 28 + randomInt(8), randomInt(-25, 26)]
    return `<text x="${x}" y="${y}" transform="rotate(${turn} ${x + 8} ${y - 8})">${letter}</text>`
  })
  const lines = Array.from(
    { length: 4 },
    () => `M0 ${randomInt(40)}Q60 ${randomInt(40)} 120 ${randomInt(40)}`,
  )
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 40" width="120" height="40">
<rect width="120" height="40" fill="#eef3fb"/><path d="${lines.join('')}" fill="none" stroke="#9db8dd"/>
<g font-family="monospace" font-size="26" font-weight="bold" fill="#2a5599">${letters.join('')}</g></svg>`
}

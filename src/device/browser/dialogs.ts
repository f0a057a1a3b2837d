// Dialogs that stand in for the scanner and for WeChat in a browser.
import type { WxPayParams } from '../device'
import './dialogs.css'

/** The scanner: the text of the code is typed in. */
export async function scan(): Promise<string | undefined> {
  const field =
    '<input name="text" aria-label="二维码内容" placeholder="二维码或条形码的内容" autocomplete="off" autofocus />'
  const answer = await ask('扫一扫', field, '取消', '确定')
  return (answer?.get('text') as string) || undefined
}

/** A demo school's `partnerid` is a URL; posting to it simulates WeChat's payment notification. */
export async function pay({ partnerid, prepayid }: WxPayParams): Promise<void> {
  if (!(await ask('微信支付', '浏览器里没有微信，请选择支付结果。', '取消支付', '支付成功')))
    throw new Error('用户取消支付')
  await fetch(partnerid, { method: 'POST', body: JSON.stringify({ prepay_id: prepayid }) })
}

/** Shows a dialog; resolves to its form data, or undefined when declined. */
function ask(title: string, content: string, no: string, yes: string): Promise<FormData | undefined> {
  const dialog = document.createElement('dialog')
  dialog.className = 'phone-dialog'
  dialog.ariaLabel = title
  dialog.innerHTML = `
    <form method="dialog">
      <h2>${title}</h2>
      <p>${content}</p>
      <button type="reset">${no}</button>
      <button value="yes">${yes}</button>
    </form>`
  const form = dialog.querySelector('form')!
  form.onreset = () => dialog.close()
  document.body.append(dialog)
  dialog.showModal()
  return new Promise((resolve) => {
    dialog.onclose = () => {
      dialog.remove()
      resolve(dialog.returnValue === 'yes' ? new FormData(form) : undefined)
    }
  })
}

import type { Api } from '../../backend/api'
import type { Response } from '../../backend/records'

/** Asks one of the password services. Tells the user when there is no answer, and gives nothing then. */
export async function askPasswordServer(api: Api, url: string, body: object): Promise<Response | undefined> {
  try {
    return await api.post_url(url, body)
  } catch {
    api.presentToast('请求服务器异常,请稍候在试!', 'bottom')
    return undefined
  }
}

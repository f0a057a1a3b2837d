import type { Fact } from '../../backend/Fact'
import { changing, eq } from '../../backend/records'
import type { Value } from '../../backend/tables'
import type { WriteOptions } from '../../backend/writes'
import { oneAtATime } from '../../ui/buttons/oneAtATime'
import { choosePictures } from '../../ui/pictures/choosePictures'
import { Screen } from '../../ui/screen/Screen'

/** In milliseconds. The account service needs some time until it knows a file that was just uploaded. */
const saveDelay = 1000

export const notChanged = '修改失败,请联系管理员!'

/** The base of the profile screens. Only the portrait can be changed here. */
export abstract class PersonalPage extends Screen {
  photoLabel = '头像:'
  /** The user's record at the school. The cached data shows until it is read. */
  abstract readonly profile: Fact<unknown>
  abstract get rows(): [label: string, value: unknown][]

  private newPhoto?: string = undefined
  private guard = oneAtATime()

  get userFaceImg(): Value {
    return this.newPhoto ?? this.app.users.user?.photo_url
  }

  addImage() {
    return this.guard.run(() => this.changePhoto())
  }

  /** The toast after a refusal. */
  protected readonly refusal: Pick<WriteOptions, 'failureTip' | 'refusalTip'> = { failureTip: notChanged }

  private async changePhoto() {
    const { files, stored } = this.app
    const uid = await stored.get('user_id')
    const paths = await choosePictures(this.app, 1)
    const [photo] = (paths.length && (await files.uploadFile(paths))) || []
    if (!photo) return

    this.newPhoto = photo.fileurl
    await new Promise((resolve) => setTimeout(resolve, saveDelay))
    if (uid && uid === (await stored.get('user_id'))) await this.subUpdate(uid, photo.fileurl)
  }

  /** Saves the portrait. Runs even after the user has left the screen, but not after a logout. */
  private async subUpdate(uid: string, photo_url: string) {
    const { users } = this.app
    const { isStored, answer } = await this.write(changing('userService', [eq('uid', uid)], { photo_url }), {
      ...this.refusal,
    })
    if (isStored) {
      this.api.presentToast('修改成功')
      users.takeOver(uid, { photo_url })
    }
    // Without a response, the account is read again to see which portrait is stored.
    if (answer || (await users.loadUser())) this.newPhoto = undefined
  }
}

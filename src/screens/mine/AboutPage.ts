import { version } from '../../../package.json'
import type { VersionInfo } from '../../backend/upgrade'
import { Screen } from '../../ui/Screen'

/** What app this is. With a newer version to install it is all that is left of the app. */
export class AboutPage extends Screen {
  verName = version
  ver?: VersionInfo = this.navParams.get('ver')

  /** Any other name counts as newer: a school may go back to an earlier version. */
  get isShowUpdate(): boolean {
    return !!this.ver?.version_name && this.ver.version_name !== this.verName
  }

  updateDown() {
    if (this.ver) this.app.versions.openPackage(this.ver)
  }
}

import { version } from '../../../package.json'
import { Screen } from '../../ui/screen/Screen'

/** The about screen. On a forced upgrade it becomes the root screen. */
export class AboutPage extends Screen<'AboutPage'> {
  verName = version
  ver = this.navParams.get('ver')

  /** Any different version name counts as newer: a school may roll back. */
  get isShowUpdate(): boolean {
    return !!this.ver?.version_name && this.ver.version_name !== this.verName
  }

  updateDown() {
    if (this.ver) this.app.versions.openPackage(this.ver)
  }
}

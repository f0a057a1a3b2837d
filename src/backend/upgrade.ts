import type { Device } from '../device/device'
import type { Api } from './api'
import { storeAddress } from './deployment'
import { desc, eq, reading, textOf, type Response } from './records'
import type { Stage } from './stage'
import type { RowOf } from './tables'

/** A published version of the app. */
export type VersionInfo = RowOf<'srv_app_version_control'>

/** Compares the installed version with the newest one and leads to the upgrade. */
export class NativeService {
  constructor(
    private api: Api,
    private device: Device,
    private stage: Stage,
  ) {}

  async detectionUpgrade(mode: '' | 'check' | 'FORCED_UPGRADE'): Promise<void> {
    const answer = await this.nativeUpdate()
    const ver = answer?.data?.[0]
    if (!ver) return

    const installed = await this.getVersionNumber()
    if (installed === undefined) return // an unknown version must not be called the newest
    // Any different version name counts as newer: a school may roll back.
    if (!installed || installed === ver.version_name) {
      if (mode === 'check') this.api.presentToast('您已经是最新版本!')
    } else if (mode === 'FORCED_UPGRADE' || ver.version_force_update === '是') {
      await this.stage.setRoot('AboutPage', { ver })
    } else if (await this.api.confirm('发现新版本,是否立即升级？')) {
      this.openPackage(ver)
    }
  }

  openPackage({ fileurl }: VersionInfo) {
    this.device.browser.openOutside(
      this.device.platform === 'android' ? this.api.fileAddress(textOf(fileurl)) : storeAddress,
    )
  }

  private getVersionNumber(): Promise<string | undefined> {
    return this.device.shell.versionName().catch(() => undefined)
  }

  private async nativeUpdate(): Promise<Response<VersionInfo> | undefined> {
    const system = this.device.platform === 'android' ? 'Android版' : 'iPhone版'
    const answer = await this.api.postVersion(
      reading('srv_app_version_control', [eq('version_support_system', system), eq('app_name', 'vmq')], {
        page: { pageNo: 1, rownumber: 2 },
        order: [desc('id')],
      }),
    )
    if (answer?.state === 'FAILURE') this.api.presentToast(answer.resultMessage)
    return answer
  }
}

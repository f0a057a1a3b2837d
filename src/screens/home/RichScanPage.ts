import { Screen } from '../../ui/screen/Screen'

/** A scanner test: opens the scanner at once and shows the scanned text. */
export class RichScanPage extends Screen {
  override ionViewDidLoad() {
    void this.scanCode()
  }

  private async scanCode() {
    try {
      const text = await this.app.device.scanner.scan()
      if (!text) throw new Error('已取消扫码')
      await this.api.alertSingleTips({ message: `结果：${text}` })
      await this.api.alertSingleTips({ message: `扫一扫结果:${text}` })
    } catch (error) {
      const reason = error instanceof Error ? error.message : String(error)
      await this.api.alertSingleTips({ message: reason })
      await this.api.alertSingleTips({ message: `Error: ${reason}` })
    }
  }
}

import type { CapacitorBarcodeScannerPlugin } from '@capacitor/barcode-scanner'
import { registerPlugin } from '@capacitor/core'
import type { Scanner } from '../device'

// Registered by hand: the package's entry point would add a 370 KB scanner for browsers.
const plugin = registerPlugin<CapacitorBarcodeScannerPlugin>('CapacitorBarcodeScanner')

const cancelled = 'OS-PLUG-BARC-0006'

export const scanner: Scanner = {
  async scan() {
    try {
      const { ScanResult } = await plugin.scanBarcode({
        hint: 17, // any kind of code
        scanInstructions: '请将你的相机对准二维码进行扫码',
        scanButton: false,
        scanText: ' ',
        cameraDirection: 1, // the back camera
        scanOrientation: 3, // follows the phone's orientation
      })
      return ScanResult
    } catch (error) {
      if ((error as { code?: string }).code === cancelled) return undefined
      throw error
    }
  },
}

import qrcode from 'qrcode-generator'

const levels = ['H', 'Q', 'M', 'L'] as const
const anyVersion = 0

/**
 * Returns the dark modules of a QR code as an SVG path, with the strongest error correction that leaves room for the
 * text. A text too long for `version` gets a larger code. Undefined if no code can hold the text.
 */
export function qrModules(text: string, version: 5 | 8): { size: number; path: string } | undefined {
  for (const tried of [version, anyVersion] as const) {
    for (const level of levels) {
      const code = qrcode(tried, level)
      code.addData(text)
      try {
        code.make()
      } catch {
        continue // too long
      }
      const size = code.getModuleCount()
      let path = ''
      for (let y = 0; y < size; y++) {
        for (let x = 0; x < size; x++) if (code.isDark(y, x)) path += `M${x} ${y}h1v1h-1z`
      }
      return { size, path }
    }
  }
  return undefined
}

// The app's icon, splash screen and notification icon on phones.
import { at, colour, gate, rect } from './shapes.js'

const { blue, white, sun } = colour

const sign = (size, scale, ...colours) =>
  at(size / 2 - 50 * scale, size / 2 - 51 * scale, gate(...colours), scale)
const picture = (size, ...shapes) => ({ width: size, height: size, drawing: shapes.join('') })

const android = 'android/app/src/main/res'
const ios = 'ios/App/App/Assets.xcassets'

export const phone = {
  [`${ios}/AppIcon.appiconset/AppIcon-512@2x.png`]: picture(
    512,
    rect(0, 0, 512, 512, blue),
    sign(512, 4.3, white, sun),
  ),
  [`${ios}/Splash.imageset/splash.png`]: picture(
    1366,
    rect(0, 0, 1366, 1366, blue),
    sign(1366, 2.5, white, sun),
  ),
  // Android cuts the icon's shape out of the middle two thirds.
  [`${android}/mipmap-xxxhdpi/ic_launcher_foreground.png`]: picture(216, sign(216, 1.2, white, sun)),
  [`${android}/drawable-xxxhdpi/jpush_notification_icon.png`]: picture(48, sign(48, 0.62, white, white)),
}

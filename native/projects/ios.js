import { cpSync, writeFileSync } from 'node:fs'
import { before, edit, readJson, remove } from './edit.js'

const app = 'ios/App/App'

export function prepareIos({ version, build, oldest }) {
  remove(`${app}/Assets.xcassets/Splash.imageset`)
  cpSync('native/projects/ios', 'ios', { recursive: true })

  const { JPush, CapacitorWechat } = readJson(`${app}/capacitor.config.json`).plugins
  edit(
    `${app}/Info.plist`,
    [/(CFBundleDevelopmentRegion<\/key>\s*<string>)[^<]*/, '$1zh-Hans'], // also the language of the camera screen
    before('</dict>\n</plist>', entries({ ...iosSettings, ...wechatSettings(CapacitorWechat) })),
  )
  edit(
    `${app}.xcodeproj/project.pbxproj`,
    [/CURRENT_PROJECT_VERSION = .*/g, `CURRENT_PROJECT_VERSION = ${build};`],
    [/MARKETING_VERSION = .*/g, `MARKETING_VERSION = ${version};`],
    [/IPHONEOS_DEPLOYMENT_TARGET = .*/g, `IPHONEOS_DEPLOYMENT_TARGET = ${oldest};`],
    [/developmentRegion = .*/, 'developmentRegion = "zh-Hans";'],
    [/knownRegions = \([^)]*\)/, 'knownRegions = ("zh-Hans", Base)'],
    // Removes the settings of the last sync. Xcode may have moved them, as it sorts them when it saves the project.
    [/\n.*(CODE_SIGN_ENTITLEMENTS|OTHER_LDFLAGS) = .*|$/g, ''],
    [
      /CODE_SIGN_STYLE/g,
      ['CODE_SIGN_ENTITLEMENTS = App/App.entitlements;', linkerFlags, 'CODE_SIGN_STYLE'].join('\n\t\t\t\t'),
    ],
    [/(.*config\.xml.*\n)(.*PrivacyInfo.*\n)?/g, (_, line) => line + privacyInfo(line)],
  )
  writeFileSync(
    `${app}/App.entitlements`,
    plist(entries(rights(JPush.appKey, CapacitorWechat.universalLink))),
  )
}

const iosSettings = {
  // Many schools serve plain http, which iOS refuses without this setting.
  NSAppTransportSecurity: '<dict><key>NSAllowsArbitraryLoads</key><true/></dict>',
  NSCameraUsageDescription: '<string>用于扫码和拍照上传</string>',
  NSPhotoLibraryUsageDescription: '<string>用于选择要上传的图片</string>',
  NSPhotoLibraryAddUsageDescription: '<string>用于保存图片</string>',
  // Never shown. The App Store requires a text, because the push service's library could ask for the location.
  NSLocationWhenInUseUsageDescription: '<string>本应用不使用您的位置</string>',
  UIUserInterfaceStyle: '<string>Light</string>',
}

// WeChat's library adds Objective-C categories to system classes, which the linker drops without this flag.
const linkerFlags = 'OTHER_LDFLAGS = "$(inherited) -ObjC";'

/**
 * Returns no settings if one of the two values is missing. WeChat then counts as not installed, because it could not
 * return to the app.
 */
function wechatSettings({ appId, universalLink }) {
  if (!appId || !universalLink) return {}
  return {
    LSApplicationQueriesSchemes:
      '<array><string>weixin</string><string>weixinULAPI</string><string>weixinURLParamsAPI</string></array>',
    CFBundleURLTypes: `<array><dict>
		<key>CFBundleTypeRole</key><string>Editor</string>
		<key>CFBundleURLName</key><string>weixin</string>
		<key>CFBundleURLSchemes</key><array><string>${appId}</string></array>
	</dict></array>`,
  }
}

/** Returns only the entitlements whose keys are set: Apple signs no app that claims more than its account allows. */
function rights(pushKey, universalLink) {
  return {
    ...(pushKey && { 'aps-environment': '<string>development</string>' }), // becomes "production" in a store archive
    ...(universalLink && {
      'com.apple.developer.associated-domains': `<array><string>applinks:${new URL(universalLink).host}</string></array>`,
    }),
  }
}

/** Returns the Xcode project's line for the privacy manifest, made from its line for config.xml. */
function privacyInfo(configLine) {
  return configLine.replaceAll('config.xml', 'PrivacyInfo.xcprivacy').replaceAll('2FAD976', '2FAD977')
}

const entries = (values) =>
  Object.entries(values)
    .map(([key, value]) => `\n\t<key>${key}</key>\n\t${value}`)
    .join('')

const plist = (content) => `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>${content}
</dict>
</plist>
`

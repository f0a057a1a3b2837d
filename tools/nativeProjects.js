// What this app needs of the native projects that Capacitor generates. Runs after each `npx cap sync`.
import { existsSync, readFileSync, writeFileSync } from 'node:fs'

const { version, oldestSupported } = JSON.parse(readFileSync('package.json', 'utf8'))
const [major, minor, patch] = version.split('.').map(Number)
const build = major * 10000 + minor * 100 + patch // 1.4.5 is build 10405

// Many schools serve plain http, which iOS refuses unless told otherwise.
const iosSettings = `	<key>NSAppTransportSecurity</key>
	<dict>
		<key>NSAllowsArbitraryLoads</key>
		<true/>
	</dict>
	<key>NSCameraUsageDescription</key>
	<string>用于扫码和拍照上传</string>
	<key>NSPhotoLibraryUsageDescription</key>
	<string>用于选择要上传的图片</string>
	<key>NSPhotoLibraryAddUsageDescription</key>
	<string>用于保存图片</string>
`

edit('android/variables.gradle', [/minSdkVersion = .*/, `minSdkVersion = ${oldestSupported.androidSdk}`]) // the scanner needs 26
edit(
  'android/app/build.gradle',
  [/versionCode .*/, `versionCode ${build}`],
  [/versionName .*/, `versionName "${version}"`],
)
edit(
  'ios/App/App.xcodeproj/project.pbxproj',
  [/CURRENT_PROJECT_VERSION = .*/g, `CURRENT_PROJECT_VERSION = ${build};`],
  [/MARKETING_VERSION = .*/g, `MARKETING_VERSION = ${version};`],
  [/IPHONEOS_DEPLOYMENT_TARGET = .*/g, `IPHONEOS_DEPLOYMENT_TARGET = ${oldestSupported.ios};`],
)
edit('ios/App/Podfile', [/platform :ios, .*/, `platform :ios, '${oldestSupported.ios}'`])
edit('ios/App/App/Info.plist', [iosSettings, ''], [/<\/dict>\s*<\/plist>/, (end) => iosSettings + end])

function edit(file, ...changes) {
  if (!existsSync(file)) return
  const text = readFileSync(file, 'utf8')
  writeFileSync(
    file,
    changes.reduce((edited, change) => edited.replace(...change), text),
  )
}

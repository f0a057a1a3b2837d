import { execFileSync } from 'node:child_process'
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { afterAll, expect, it } from 'vitest'

// The installed Capacitor generates the projects here. After an upgrade, an edit may find no text to replace.
const folder = mkdtempSync(join(tmpdir(), 'phone-'))
afterAll(() => rmSync(folder, { recursive: true }))

function generate(project: string, template: string) {
  mkdirSync(join(folder, project))
  const archive = resolve(`node_modules/@capacitor/cli/assets/${template}-template.tar.gz`)
  // Not by its path: the `tar` of Git for Windows takes "C:" for the name of another machine.
  execFileSync('tar', ['xzf', '-'], { cwd: join(folder, project), input: readFileSync(archive) })
}

function put(file: string, content: unknown) {
  mkdirSync(join(folder, file, '..'), { recursive: true })
  writeFileSync(join(folder, file), JSON.stringify(content))
}

/** Sorts the build settings, as Xcode does when it saves the project, and adds an identity for signing. */
function sortSettings(project: string) {
  const text = readFileSync(join(folder, project), 'utf8')
  const sorted = text.replace(/(?<=buildSettings = {\n)[^]*?(?=\n\t\t\t};)/g, (settings) =>
    `${settings}\n\t\t\t\tCODE_SIGN_IDENTITY = "Apple Development";`
      .split(/(?<=;)\n/)
      .sort()
      .join('\n'),
  )
  writeFileSync(join(folder, project), sorted)
}

const count = (file: string, text: string) => readFileSync(join(folder, file), 'utf8').split(text).length - 1

it('prepares the projects that Capacitor generates, and is idempotent', () => {
  generate('android', 'android')
  generate('ios', 'ios-spm')
  const http = 'node_modules/@capacitor/android/capacitor/src/main/java/com/getcapacitor/plugin/util'
  for (const own of ['native', 'package.json', http]) cpSync(own, join(folder, own), { recursive: true })
  put('android/app/src/main/assets/capacitor.plugins.json', [{ pkg: 'capacitor-plugin-jpush' }])
  const app = 'ios/App/App'
  const configure = (universalLink: string) => {
    const CapacitorWechat = { appId: 'wx0123', universalLink }
    put(`${app}/capacitor.config.json`, { plugins: { JPush: { appKey: 'k' }, CapacitorWechat } })
  }
  const prepare = (CAPACITOR_PLATFORM_NAME: string) =>
    execFileSync('node', [resolve('tools/nativeProjects.js')], {
      cwd: folder,
      env: { ...process.env, CAPACITOR_PLATFORM_NAME },
    })
  const sync = () => ['android', 'ios'].forEach(prepare)

  configure('app.school.example') // an invalid link for iOS must not stop Android
  prepare('android')
  configure('https://app.school.example/wechat/')
  sync()
  sortSettings(`${app}.xcodeproj/project.pbxproj`)
  sync()

  expect([
    count('android/app/src/main/AndroidManifest.xml', 'ACCESS_BACKGROUND_LOCATION" tools:node="remove"'),
    count('android/app/src/main/AndroidManifest.xml', 'android:allowBackup="false"'),
    count('android/app/build.gradle', 'JPUSH_PKGNAME: applicationId'),
    count('android/gradle.properties', 'apmsInstrumentationEnabled=false'),
    count(`${http}/CapacitorHttpUrlConnection.java`, 'setFixedLengthStreamingMode'),
    count(`${http}/CapacitorHttpUrlConnection.java`, '? 20000 : 5000'),
    count('android/app/src/main/assets/capacitor.plugins.json', 'jpush'),
    count(`${app}/Info.plist`, '<string>wx0123</string>'),
    count(`${app}/App.entitlements`, 'applinks:app.school.example'),
    count(`${app}.xcodeproj/project.pbxproj`, 'PrivacyInfo.xcprivacy in Resources */,'),
    // for debugging and for release
    count(`${app}.xcodeproj/project.pbxproj`, '-ObjC'),
    count(`${app}.xcodeproj/project.pbxproj`, 'CODE_SIGN_ENTITLEMENTS'),
  ]).toEqual([1, 1, 1, 1, 1, 1, 0, 1, 1, 1, 2, 2])
})

it('refuses a version that does not have three numbers', () => {
  put('package.json', { version: '1.5', oldestSupported: {} })
  const sync = () =>
    execFileSync('node', [resolve('tools/nativeProjects.js')], { cwd: folder, stdio: 'pipe' })
  expect(sync).toThrow('three numbers')
})

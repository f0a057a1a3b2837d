import { cpSync, readdirSync, writeFileSync } from 'node:fs'
import { before, edit, readJson, remove } from './edit.js'

const main = 'android/app/src/main'

export function prepareAndroid({ version, build, oldest }) {
  const pictures = readdirSync(`${main}/res`).filter((folder) => /^(mipmap|drawable)-.*dpi$/.test(folder))
  for (const old of [...pictures, 'drawable/splash.png']) remove(`${main}/res/${old}`)
  cpSync('native/projects/android', 'android', { recursive: true })

  edit('android/variables.gradle', [/minSdkVersion = .*/, `minSdkVersion = ${oldest}`]) // the scanner needs 26
  edit(
    'android/app/build.gradle',
    [/versionCode .*/, `versionCode ${build}`],
    [/versionName .*(\s*manifestPlaceholders.*)?/, `versionName "${version}"\n        ${placeholders}`],
  )
  // The push plug-in applies an old Gradle plug-in by Huawei. The current Android plug-in rejects its instrumentation.
  edit('android/gradle.properties', [
    /\s*(apmsInstrumentationEnabled=false\s*)?$/,
    '\napmsInstrumentationEnabled=false\n',
  ])
  edit(
    `${main}/res/values/styles.xml`,
    // The app has no dark mode. The window, which shows behind the system bars, must be light too.
    [/Theme\.AppCompat\.(DayNight|Light)\.NoActionBar/, 'Theme.AppCompat.Light.NoActionBar'],
    [/(parent="Theme\.SplashScreen">)[^]*?(<\/style>)/, `$1${splash}$2`],
  )
  edit(
    `${main}/AndroidManifest.xml`,
    [/<manifest [^]*?(\n *<application)/, `<manifest ${namespaces}>${unwantedPermissions}\n$1`],
    // Keeps the user's data out of backups, even if a plug-in's library allows them.
    [
      /android:allowBackup="\w+"( tools:replace="\S+")?/,
      'android:allowBackup="false" tools:replace="android:allowBackup"',
    ],
    before('</application>', unwantedParts),
  )

  // Leaves out the push plug-in: the one in `native` has the same name and replaces it.
  const plugins = readJson(`${main}/assets/capacitor.plugins.json`)
  const used = plugins.filter(({ pkg }) => pkg !== 'capacitor-plugin-jpush')
  writeFileSync(`${main}/assets/capacitor.plugins.json`, JSON.stringify(used, null, 2))
}

// Placeholders for the manifest of the push service's library. The real key comes from capacitor.config.ts.
const placeholders =
  "manifestPlaceholders = [JPUSH_PKGNAME: applicationId, JPUSH_APPKEY: '', JPUSH_CHANNEL: '']"

const namespaces =
  'xmlns:android="http://schemas.android.com/apk/res/android" xmlns:tools="http://schemas.android.com/tools"'

const splash = `
        <item name="windowSplashScreenBackground">@color/ic_launcher_background</item>
        <item name="windowSplashScreenAnimatedIcon">@mipmap/ic_launcher_foreground</item>
    `

// `native` has its own receiver. The service would let other apps start this one, which app stores forbid.
const unwantedParts = `
        <receiver android:name="com.capacitor.jpush.PushMessageReceiver" tools:node="remove" />
        <service android:name="cn.jpush.android.service.DaemonService" tools:node="remove" />`

// Permissions that the push plug-in requests, although neither it nor the app needs them.
const unwantedPermissions = [
  'ACCESS_BACKGROUND_LOCATION',
  'ACCESS_COARSE_LOCATION',
  'ACCESS_FINE_LOCATION',
  'GET_TASKS',
  'READ_EXTERNAL_STORAGE',
  'READ_PHONE_STATE',
  'WRITE_EXTERNAL_STORAGE',
]
  .map((name) => `\n    <uses-permission android:name="android.permission.${name}" tools:node="remove" />`)
  .join('')

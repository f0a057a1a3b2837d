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
  // The push plug-in applies an old Gradle plug-in of Huawei's, whose measurements today's Android plug-in refuses.
  edit('android/gradle.properties', [
    /\s*(apmsInstrumentationEnabled=false\s*)?$/,
    '\napmsInstrumentationEnabled=false\n',
  ])
  edit(
    `${main}/res/values/styles.xml`,
    // The app is always light, and so is the window, which shows behind the system's bars.
    [/Theme\.AppCompat\.(DayNight|Light)\.NoActionBar/, 'Theme.AppCompat.Light.NoActionBar'],
    [/(parent="Theme\.SplashScreen">)[^]*?(<\/style>)/, `$1${splash}$2`],
  )
  edit(
    `${main}/AndroidManifest.xml`,
    [/<manifest [^]*?(\n *<application)/, `<manifest ${namespaces}>${unwantedPermissions}\n$1`],
    // No backup takes the user's data along, whatever a plug-in's library says.
    [
      /android:allowBackup="\w+"( tools:replace="\S+")?/,
      'android:allowBackup="false" tools:replace="android:allowBackup"',
    ],
    before('</application>', unwantedParts),
  )

  // `native` has a plug-in of the same name, which takes its place.
  const plugins = readJson(`${main}/assets/capacitor.plugins.json`)
  const used = plugins.filter(({ pkg }) => pkg !== 'capacitor-plugin-jpush')
  writeFileSync(`${main}/assets/capacitor.plugins.json`, JSON.stringify(used, null, 2))
}

// The push service's library may ask for these in its manifest. The key itself comes from capacitor.config.ts.
const placeholders =
  "manifestPlaceholders = [JPUSH_PKGNAME: applicationId, JPUSH_APPKEY: '', JPUSH_CHANNEL: '']"

const namespaces =
  'xmlns:android="http://schemas.android.com/apk/res/android" xmlns:tools="http://schemas.android.com/tools"'

const splash = `
        <item name="windowSplashScreenBackground">@color/ic_launcher_background</item>
        <item name="windowSplashScreenAnimatedIcon">@mipmap/ic_launcher_foreground</item>
    `

// The second lets other apps start this one, which the stores object to.
const unwantedParts = `
        <receiver android:name="com.capacitor.jpush.PushMessageReceiver" tools:node="remove" />
        <service android:name="cn.jpush.android.service.DaemonService" tools:node="remove" />`

// The push plug-in asks for these, and neither it nor the app needs them.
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

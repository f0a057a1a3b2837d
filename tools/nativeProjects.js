// Turns the phone projects that Capacitor generates into this app's. Runs after each `npx cap sync`.
import { prepareAndroid } from '../native/projects/android.js'
import { readJson } from '../native/projects/edit.js'
import { prepareIos } from '../native/projects/ios.js'

const { version, oldestSupported } = readJson('package.json')
if (!/^\d+\.\d\d?\.\d\d?$/.test(version))
  throw new Error(
    `The version in package.json is ${version}. It takes three numbers, such as 1.5.0 or 1.5.10`,
  )
const [major, minor, patch] = version.split('.').map(Number)
const build = major * 10000 + minor * 100 + patch // 1.4.5 is build 10405

await import('../native/androidHttp.js') // after the check above, because this import changes a file

// Capacitor syncs one project at a time, and names it here. The settings of the other one may be out of date.
const { CAPACITOR_PLATFORM_NAME: project } = process.env
if (project === 'android') prepareAndroid({ version, build, oldest: oldestSupported.androidSdk })
if (project === 'ios') prepareIos({ version, build, oldest: oldestSupported.ios })

// Makes the browser behave like an Android phone: loads Capacitor's own Android bridge, and mocks the native plug-ins.
import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'

type Options = Record<string, unknown>
/**
 * A mock plug-in, with a function for each method. `kept` returns the data of retained events by event name: a new
 * listener gets it at once.
 */
export type NativeSide = Record<string, (options: Options) => unknown>

interface Call {
  pluginId: string
  methodName: string
  options: Options
}

const { version } = JSON.parse(readFileSync('package.json', 'utf8'))
const bridge = readFileSync(
  'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js',
  'utf8',
)

/** Returns what the phone stores, by its key. */
export async function becomePhone(page: Page, natives: Record<string, NativeSide>) {
  const kept = new Map<unknown, unknown>()
  const sides = { ...ordinaryPhone(page, kept), ...natives }

  await page.exposeFunction('callNative', async ({ pluginId, methodName, options }: Call) => {
    const side = sides[pluginId]!
    if (methodName === 'addListener') {
      const data = (side.kept?.({}) as Options | undefined)?.[String(options.eventName)]
      return data && { success: true, data, save: true }
    }
    try {
      return { success: true, data: (await side[methodName]?.(options)) ?? {} }
    } catch (error) {
      return { success: false, error: { message: (error as Error).message } }
    }
  })

  const headers = Object.entries(sides).map(([name, side]) => ({
    name,
    methods: [
      { name: 'addListener' },
      { name: 'removeListener' },
      ...Object.keys(side).map((method) => ({ name: method, rtype: 'promise' })),
    ],
  }))
  await page.addInitScript((headers) => {
    const phone = window as unknown as {
      callNative(call: object): Promise<object | undefined>
      Capacitor: { PluginHeaders: object; fromNative(answer: object): void }
    }
    Object.assign(phone, {
      WEBVIEW_SERVER_URL: location.origin,
      Capacitor: { PluginHeaders: headers },
      androidBridge: {
        async postMessage(text: string) {
          const call = JSON.parse(text)
          const answer = await phone.callNative(call)
          if (answer) phone.Capacitor.fromNative({ ...call, ...answer })
        },
      },
    })
  }, headers)
  await page.addInitScript(bridge)
  return kept
}

/** Returns the mock plug-ins that every start needs. Their storage survives a reload, which stands for a restart. */
function ordinaryPhone(page: Page, kept: Map<unknown, unknown>): Record<string, NativeSide> {
  return {
    App: { getInfo: () => ({ version, build: '10405' }) },
    CapacitorCookies: { clearAllCookies: () => page.context().clearCookies() },
    Device: { getId: () => ({ identifier: '0123456789abcdef' }) },
    Preferences: {
      get: ({ key }) => ({ value: kept.get(key) ?? null }),
      set: ({ key, value }) => void kept.set(key, value),
      remove: ({ key }) => void kept.delete(key),
    },
    SecureStorage: {
      internalGetItem: ({ prefixedKey }) => ({ data: kept.get(prefixedKey) ?? null }),
      internalSetItem: ({ prefixedKey, data }) => void kept.set(prefixedKey, data),
      internalRemoveItem: ({ prefixedKey }) => ({ success: kept.delete(prefixedKey) }),
    },
    SplashScreen: { hide: () => {} },
    StatusBar: { setOverlaysWebView: () => {}, setStyle: () => {} },
  }
}

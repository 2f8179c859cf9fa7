/** What React Native and its libraries ask of Android, by the package that brings it. */

import { readFileSync } from 'node:fs'
import { classicModule, lowEnergyModule } from './bluetooth'
import type { Alert, Device, Members, Packages } from './device'
import { WINDOW } from './views'

type Answer = (...answer: unknown[]) => void
const pixels = { ...WINDOW, scale: 1, fontScale: 1, densityDpi: 160 }

export function reactNativeModules(device: Device): Packages {
  const { realm, state, memory, bluetooth } = device
  return {
    'react-native': {
      PlatformConstants: {
        getConstants: () => ({
          reactNativeVersion: { major: 0, minor: 86, patch: 3 },
          Version: 35,
        }),
      },
      DeviceInfo: {
        getConstants: () => ({
          Dimensions: { windowPhysicalPixels: pixels, screenPhysicalPixels: pixels },
        }),
      },
      AppState: {
        getConstants: () => ({ initialAppState: 'active' }),
        getCurrentAppState: (answer: Answer, _fail: Answer) => answer({ app_state: 'active' }),
      },
      DialogManagerAndroid: {
        getConstants: () => BUTTONS,
        showAlert: (alert: AlertRequest, _fail: Answer, answer: Answer) => {
          state.alert = openAlert(alert, (button) => {
            state.alert = undefined
            answer(BUTTONS.buttonClicked, button)
          })
        },
      },
    },
    '@react-native-async-storage/async-storage': {
      RNCAsyncStorage: {
        multiGet: (keys: string[], answer: Answer) =>
          answer(
            null,
            keys.map((key) => [key, memory.get(key)]),
          ),
        multiSet(pairs: [string, string][], answer: Answer) {
          for (const [key, text] of pairs) memory.set(key, text)
          answer(null)
        },
        multiRemove(keys: string[], answer: Answer) {
          for (const key of keys) memory.set(key, null)
          answer(null)
        },
      },
    },
    '@react-native-community/netinfo': {
      RNCNetInfo: { getCurrentState: async (_interface: unknown) => networkState(state) },
    },
    'react-native-ble-manager': { BleManager: lowEnergyModule(bluetooth) },
    'react-native-bluetooth-classic': { RNBluetoothClassic: classicModule(bluetooth) },
    'react-native-permissions': { RNPermissions: permissions() },
    'react-native-safe-area-context': { RNCSafeAreaContext: { getConstants: () => ({}) } },
    'react-native-worklets': {
      WorkletsModule: {
        installTurboModule(_isBundleMode: boolean) {
          realm.globals.__workletsModuleProxy = standingThread
        },
        start() {},
      },
    },
    'react-native-reanimated': {
      ReanimatedModule: {
        installTurboModule() {
          realm.globals.__reanimatedModuleProxy = standingThread
          return true
        },
      },
    },
    'react-native-zeroconf': { RNZeroconf: networkSearch(realm) },
  }
}

/** Animations have a thread of their own. Here it stands still: what they move stays where it began. */
const standingThread = new Proxy(
  {
    // The application then keeps a copy of each value, and asks the thread only for changed ones.
    getStaticFeatureFlag: (name: string) => name === 'USE_SYNCHRONIZABLE_FOR_MUTABLES',
  },
  {
    get: (known, name) =>
      Reflect.get(known, name) ?? (() => (String(name).startsWith('create') ? {} : undefined)),
  },
)

const BUTTONS = {
  buttonClicked: 'buttonClicked',
  dismissed: 'dismissed',
  buttonPositive: -1,
  buttonNegative: -2,
  buttonNeutral: -3,
}

interface AlertRequest {
  readonly title: string
  readonly message?: string
  readonly buttonPositive?: string
  readonly buttonNegative?: string
  readonly buttonNeutral?: string
}

function openAlert(request: AlertRequest, answer: (button: number) => void): Alert {
  const { title, message = '', buttonPositive, buttonNegative, buttonNeutral } = request
  const buttons = [buttonPositive, buttonNegative, buttonNeutral]
  return {
    title,
    message,
    buttons: buttons.filter((button) => button !== undefined),
    press(text) {
      if (!buttons.includes(text)) throw new Error(`${text} isn't on the alert ${title}`)
      answer(-1 - buttons.indexOf(text))
    },
  }
}

/** The shopkeeper grants what is asked for. */
function permissions(): Members {
  const granted = new Set<string>()
  const check = async (name: string) => (granted.has(name) ? 'granted' : 'denied')
  return { check, request: (name: string) => check([...granted.add(name)].at(-1) ?? name) }
}

/** One printer is near. Android lets nobody search who hasn't declared it. */
function networkSearch({ tell }: Device['realm']): Members {
  const { expo } = JSON.parse(readFileSync('apps/mobile/app.json', 'utf8'))
  const declared: readonly string[] = expo.android.permissions
  return {
    scan(type: string, _protocol: string, _domain: string, _how: string) {
      const isAllowed = declared.includes('android.permission.CHANGE_WIFI_MULTICAST_STATE')
      if (!isAllowed) return tell('RNZeroconfError', 'No right to search')
      const printer = { name: 'Counter', port: 9100, addresses: [NETWORK_PRINTER] }
      if (type === 'pdl-datastream') tell('RNZeroconfResolved', printer)
    },
    stop(_how: string) {},
  }
}

export const NETWORK_PRINTER = '192.168.1.77'

export function networkState({ isOnline }: Device['state']) {
  const type = isOnline ? 'wifi' : 'none'
  return { type, isConnected: isOnline, isInternetReachable: isOnline, details: null }
}

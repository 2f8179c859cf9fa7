/** What React Native and its libraries ask of Android, by the package that brings it. */

import { readFileSync } from 'node:fs'
import { classicModule, lowEnergyModule } from './bluetooth'
import type { Device, Packages } from './device'
import { WINDOW } from './views'

type Answer = (...answer: unknown[]) => void
const BUTTONS = { buttonClicked: 0, buttonPositive: -1, buttonNegative: -2, buttonNeutral: -3 }
const PIXELS = { ...WINDOW, scale: 1, fontScale: 1, densityDpi: 160 }
const SIZES = { windowPhysicalPixels: PIXELS, screenPhysicalPixels: PIXELS }

export function reactNativeModules(device: Device): Packages {
  const { realm, state, memory, views } = device
  return {
    'react-native': {
      PlatformConstants: { getConstants: () => ({ Version: 35 }) },
      DeviceInfo: { getConstants: () => ({ Dimensions: SIZES }) },
      AppState: {
        getConstants: () => ({ initialAppState: 'active' }),
        getCurrentAppState: (answer: Answer, _fail: Answer) => answer({ app_state: 'active' }),
      },
      IntentAndroid: {
        async openURL(link: string) {
          state.openedLink = link
        },
      },
      DialogManagerAndroid: {
        getConstants: () => BUTTONS,
        showAlert(alert: Readonly<Record<string, string>>, _fail: Answer, answer: Answer) {
          const buttons = [alert.buttonPositive, alert.buttonNegative, alert.buttonNeutral]
          state.alert = {
            text: `${alert.title} ${alert.message}`,
            buttons,
            press(button) {
              state.alert = undefined
              answer(BUTTONS.buttonClicked, -1 - buttons.indexOf(button))
            },
          }
        },
      },
    },
    '@react-native-async-storage/async-storage': {
      RNCAsyncStorage: {
        multiGet(keys: string[], answer: Answer) {
          const pairs = keys.map((key) => [key, memory.get(key)])
          answer(null, pairs)
        },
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
    'react-native-ble-manager': { BleManager: lowEnergyModule(device) },
    'react-native-bluetooth-classic': { RNBluetoothClassic: classicModule(device) },
    'react-native-gesture-handler': {
      RNGestureHandlerModule: {
        install: () => true,
        createGestureHandler(_kind: string, _gesture: number, _options: object) {},
        updateGestureHandler(_gesture: number, _options: object) {},
        attachGestureHandler: (gesture: number, view: number, _way: number) =>
          views.gestures.set(gesture, view),
        dropGestureHandler: (gesture: number) => views.gestures.delete(gesture),
        flushOperations() {},
      },
    },
    'react-native-permissions': { RNPermissions: permissions() },
    'react-native-worklets': {
      WorkletsModule: {
        installTurboModule(_isBundleMode: boolean) {
          realm.globals.__workletsModuleProxy = standingThread
          Object.defineProperty(realm.globals, '__shareableGuestUnpacker', {
            get: () => (_thread: number, value: object) => value,
            set() {},
          })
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

/**
 * Animations have a thread of their own. Here it stands still: what they move stays where it began, and the values that
 * they share with the application are the application's alone.
 */
const standingThread = new Proxy(
  { createShareable: (_thread: number, value: unknown) => share(value) },
  {
    get: (known, name) =>
      Reflect.get(known, name) ??
      ((value: unknown) => (String(name).startsWith('create') ? value : undefined)),
  },
)

const share = (value: unknown) => ({
  value,
  _isReanimatedSharedValue: true,
  REANIMATED_MAGIC_KEY: true,
  modify() {},
  get() {
    return this.value
  },
  set(next: unknown) {
    this.value = next
  },
})

/** The shopkeeper grants what is asked for. */
function permissions() {
  const granted = new Set<string>()
  const check = async (name: string) => (granted.has(name) ? 'granted' : 'denied')
  return { check, request: (name: string) => check([...granted.add(name)].at(-1) ?? name) }
}

/** One printer is near. Android lets nobody search who hasn't declared it. */
function networkSearch({ tell }: Device['realm']) {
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

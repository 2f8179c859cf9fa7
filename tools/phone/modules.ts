/** The native modules that the application finds: those of the packages that a build for Android links. */

import type { Device } from './device'
import { Emitter } from './emitter'
import { expoModules } from './expo'
import { pictureModules } from './pictures'
import { reactNativeModules } from './reactNative'

const namesIn = (list: string) => list.trim().split(/\s+/)

/** Modules that the day only needs to find. */
const SILENT: Readonly<Record<string, string>> = {
  'react-native': `
    BlobModule DeviceEventManager I18nManager NativeAnimatedModule NativeReactNativeFeatureFlagsCxx SoundManager
    StatusBarManager Vibration WebSocketModule`,
  '@nozbe/watermelondb': 'WMDatabaseBridge',
  'expo-linear-gradient': 'ExpoLinearGradient',
  'react-native-keyboard-controller': 'KeyboardController',
  'react-native-safe-area-context': 'RNCSafeAreaContext',
  'react-native-screens': 'RNSModule',
}

/** Asked for by React Native and Expo, and in no build for Android that a shop gets. */
const ABSENT = namesIn(`
  EXDevLauncher ExpoGo NativeModulesProxy NativePerformanceCxx NativeUnimoduleProxy
  PlatformLocalStorage RNC_AsyncSQLiteDBStorage RNEdgeToEdge`)

export function installModules(device: Device, packages: ReadonlySet<string>): void {
  const { realm, views } = device
  const modules = new Map<string, object>()
  // These answer at once, and get what the application hands over as it is.
  modules.set('NativeDOMCxx', views.surroundings)
  modules.set('NativeMicrotasksCxx', {
    queueMicrotask: (work: () => void) => queueMicrotask(() => realm.enter(work)),
  })
  modules.set('NativeIdleCallbacksCxx', {
    requestIdleCallback: (work: (deadline: object) => void) => realm.later(() => work({})),
    cancelIdleCallback: realm.forget,
  })
  const answer = (_: object, name: string) => () => (name === 'getConstants' ? {} : undefined)
  const silent = new Proxy({}, { get: answer })
  for (const [name, silentModules] of Object.entries(SILENT)) {
    if (!packages.has(name)) continue
    for (const module of namesIn(silentModules)) modules.set(module, silent)
  }
  for (const content of [reactNativeModules(device), expoModules(device), pictureModules(device)]) {
    for (const [name, linked] of Object.entries(content)) {
      if (!packages.has(name)) continue
      const calls = name.startsWith('expo') ? 'mayOmit' : 'complete'
      for (const [module, members] of Object.entries(linked)) {
        modules.set(module, Object.assign(new Emitter(), realm.offer(module, members, calls)))
      }
    }
  }

  const find = (_: object, name: string) => {
    const module = modules.get(name) ?? null
    // The application may do without it, but then so would every shop.
    if (module || ABSENT.includes(name)) return module
    realm.failures.push(`${name}: the Android build lacks it, or SILENT does`)
    return null
  }
  const found = new Proxy({}, { get: find })
  const expo = {
    EventEmitter: Emitter,
    NativeModule: Emitter,
    SharedObject: Emitter,
    SharedRef: Emitter,
    modules: found,
    getViewConfig: () => ({
      validAttributes: { onCameraReady: true },
      directEventTypes: { topCameraReady: { registrationName: 'onCameraReady' } },
    }),
  }
  Object.assign(realm.globals, { nativeModuleProxy: found, expo })
}

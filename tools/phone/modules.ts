/** The native modules that the application finds: those of the packages that a build for Android links. */

import type { Device, Packages } from './device'
import { Emitter } from './emitter'
import { expoModules } from './expo'
import { reactNativeModules } from './reactNative'

/** Modules that the day only needs to find. */
const SILENT: Readonly<Record<string, readonly string[]>> = {
  'react-native': [
    'BlobModule',
    'DeviceEventManager',
    'FileReaderModule',
    'I18nManager',
    'ImageLoader',
    'IntentAndroid',
    'KeyboardObserver',
    'NativeReactNativeFeatureFlagsCxx',
    'SoundManager',
    'SourceCode',
    'StatusBarManager',
    'Vibration',
    'WebSocketModule',
  ],
  '@nozbe/watermelondb': ['WMDatabaseBridge'],
  '@react-native-ml-kit/text-recognition': ['TextRecognition'],
  'expo-asset': ['ExpoAsset'],
  'expo-camera': ['ExpoCamera'],
  'expo-image-manipulator': ['ExpoImageManipulator'],
  'expo-image-picker': ['ExponentImagePicker'],
  'expo-linear-gradient': ['ExpoLinearGradient'],
  'expo-speech-recognition': ['ExpoSpeechRecognition'],
  'react-native-gesture-handler': ['RNGestureHandlerModule'],
  'react-native-keyboard-controller': ['KeyboardController'],
  'react-native-screens': ['RNSModule'],
  'react-native-share': ['RNShare'],
  'react-native-tcp-socket': ['TcpSockets'],
}

/** Asked for by React Native and Expo, and in no build for Android that a shop gets. */
const ABSENT = new Set([
  'EXDevLauncher',
  'ExpoGo',
  'ExpoUpdates',
  'FrameRateLogger',
  'LinkingManager',
  'NativeModulesProxy',
  'NativePerformanceCxx',
  'NativeUnimoduleProxy',
  'PlatformLocalStorage',
  'RNC_AsyncSQLiteDBStorage',
  'RNEdgeToEdge',
])

export function installModules(device: Device): void {
  const { realm, packages } = device
  const modules = new Map<string, object>(Object.entries(engineModules(device)))
  const silent = new Proxy({}, silently)
  for (const [name, silentModules] of Object.entries(SILENT)) {
    if (packages.has(name)) for (const module of silentModules) modules.set(module, silent)
  }
  const install = (content: Packages, calls: 'complete' | 'mayOmit') => {
    for (const [name, linked] of Object.entries(content)) {
      if (!packages.has(name)) continue
      for (const [module, members] of Object.entries(linked)) {
        modules.set(module, Object.assign(new Emitter(), realm.offer(module, members, calls)))
      }
    }
  }
  install(reactNativeModules(device), 'complete')
  install(expoModules(device), 'mayOmit')

  const find = (_: object, name: string) => {
    const module = modules.get(name) ?? null
    // The application may do without it, but then so would every shop.
    const isWanted = !module && !ABSENT.has(name)
    if (isWanted) realm.failures.push(`${name}: the Android build lacks it, or SILENT does`)
    return module
  }
  const found = new Proxy({}, { get: find })
  const classes = {
    EventEmitter: Emitter,
    NativeModule: Emitter,
    SharedObject: Emitter,
    SharedRef: Emitter,
  }
  const expo = { ...classes, modules: found, getViewConfig: () => null }
  Object.assign(realm.globals, { nativeModuleProxy: found, expo })
}

/** They answer at once, and get what the application hands over as it is. */
function engineModules({ realm, views }: Device): Readonly<Record<string, object>> {
  return {
    NativeDOMCxx: views.surroundings,
    NativeIdleCallbacksCxx: {
      requestIdleCallback: (work: (deadline: object) => void) =>
        realm.later(() => work({ didTimeout: false, timeRemaining: () => 20 })),
      cancelIdleCallback: clearTimeout,
    },
    NativeMicrotasksCxx: {
      queueMicrotask: (work: () => void) => queueMicrotask(() => realm.enter(work)),
    },
    NativeAnimatedModule: new Proxy(
      {
        /** At once at its end, unless it has none. */
        startAnimatingNode(_id: number, _node: number, { iterations }: Animation, end: End) {
          if (iterations !== -1) queueMicrotask(() => end({ finished: true }))
        },
      },
      silently,
    ),
  }
}

interface Animation {
  readonly iterations: number
}
type End = (how: { readonly finished: boolean }) => void

/** Answers what the module doesn't know with nothing. */
const silently = {
  get: (known: object, name: string) =>
    Reflect.get(known, name) ?? (() => (name === 'getConstants' ? {} : undefined)),
}

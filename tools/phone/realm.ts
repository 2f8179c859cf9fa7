/** Where the application runs: without anything of Node, and with copies of what the phone gives to it. */

import vm from 'node:vm'
import type { Emitter } from './emitter'

/** What Node's engine has and Hermes hasn't. */
const ABSENT_IN_HERMES = {
  global: ['FinalizationRegistry', 'SharedArrayBuffer', 'Atomics', 'WebAssembly'],
  Intl: ['PluralRules', 'RelativeTimeFormat', 'ListFormat', 'Locale', 'DisplayNames', 'Segmenter'],
  array: ['toSorted'],
}

const FRAME = 16

type Globals = typeof globalThis & Record<string, unknown>
type Method = (...args: never[]) => unknown
type Work = (...args: unknown[]) => unknown

/** Parameters of Expo's modules may be left out. */
type Calls = 'complete' | 'mayOmit'

export type Realm = ReturnType<typeof openRealm>

export function openRealm() {
  const context = vm.createContext({})
  const globals: Globals = vm.runInContext('globalThis', context)
  for (const name of ABSENT_IN_HERMES.global) delete globals[name]
  for (const name of ABSENT_IN_HERMES.Intl) Reflect.deleteProperty(globals.Intl, name)
  for (const name of ABSENT_IN_HERMES.array) Reflect.deleteProperty(globals.Array.prototype, name)
  /** What the application threw and nobody caught. */
  const failures: string[] = []
  let isAlive = true

  /** Calls the application. Nothing reaches it any more once it has been killed. */
  const enter = (work: () => unknown) => {
    if (!isAlive) return
    try {
      work()
    } catch (error) {
      failures.push(describe(error))
    }
  }
  const later = (work: () => unknown, ms = 0) => setTimeout(() => enter(work), ms)

  /** Copies data, as the way from the phone to the application does. */
  const give = (value: unknown): unknown => {
    if (value instanceof Promise) {
      return new globals.Promise((resolve, reject) => {
        value.then(
          (answer) => enter(() => resolve(give(answer))),
          (error) => enter(() => reject(give(error))),
        )
      })
    }
    if (value instanceof Error) {
      return Object.assign(new globals.Error(value.message), { ...value, name: value.name })
    }
    if (value instanceof Uint8Array) return new globals.Uint8Array(value)
    return isData(value) ? globals.JSON.parse(JSON.stringify(value)) : value
  }

  const offerMethod = (name: string, method: Method, calls: Calls) =>
    function offered(this: unknown, ...args: unknown[]) {
      const isComplete = args.length === method.length
      if (!isComplete && (calls === 'complete' || args.length > method.length)) {
        const counts = `${args.length} arguments, not ${method.length}`
        throw new globals.Error(`${name} was called with ${counts}`)
      }
      const taken = args.map((arg) =>
        typeof arg === 'function'
          ? (...answer: unknown[]) => later(() => arg(...answer.map(give)))
          : arg,
      )
      try {
        return give(Reflect.apply(method, this, taken))
      } catch (error) {
        throw give(error)
      }
    }
  /** What the application may call, with no other number of arguments than the phone takes. */
  const offer = <Members extends object>(name: string, members: Members, calls: Calls): Members => {
    for (const [key, { value }] of Object.entries(Object.getOwnPropertyDescriptors(members))) {
      if (key === 'constructor' || value === undefined) continue
      const isClass = typeof value === 'function' && Object.hasOwn(value, 'prototype')
      if (isClass) offer(key, value.prototype, calls)
      const isMethod = typeof value === 'function' && !isClass
      const offered = isMethod ? offerMethod(`${name}.${key}`, value, calls) : give(value)
      Object.defineProperty(members, key, { value: offered })
    }
    return members
  }

  const listeners = new Map<string, () => Emitter>()
  globals.RN$registerCallableModule = (name: string, load: () => Emitter) =>
    listeners.set(name, load)
  /** An event of the device, for all who listen. */
  const tell = (event: string, payload: unknown = null) =>
    enter(() => listeners.get('RCTDeviceEventEmitter')?.().emit(event, give(payload)))

  installRuntime({ globals, enter, later, failures })
  return {
    globals,
    failures,
    run: (script: vm.Script) => enter(() => script.runInContext(context)),
    give,
    offer,
    enter,
    later,
    tell,
    kill() {
      isAlive = false
    },
  }
}

interface Engine {
  readonly globals: Globals
  readonly failures: string[]
  readonly enter: (work: () => unknown) => void
  readonly later: (work: () => unknown, ms?: number) => NodeJS.Timeout
}

/** What React Native's own engine brings besides the language. */
function installRuntime({ globals, enter, later, failures }: Engine): void {
  Object.assign(globals, {
    setTimeout: (work: Work, ms?: number, ...args: unknown[]) =>
      Number(later(() => work(...args), ms)),
    setInterval: (work: Work, ms?: number, ...args: unknown[]) =>
      Number(setInterval(() => enter(() => work(...args)), ms)),
    requestAnimationFrame: (work: Work) => Number(later(() => work(performance.now()), FRAME)),
    clearTimeout,
    clearInterval,
    cancelAnimationFrame: clearTimeout,
    nativePerformanceNow: () => performance.now(),
    nativeLoggingHook() {},
    RN$Bridgeless: true,
    RN$useAlwaysAvailableJSErrorHandling: true,
    RN$handleException(error: unknown) {
      failures.push(describe(error))
      return true
    },
    HermesInternal: { hasPromise: () => true, enablePromiseRejectionTracker() {} },
    TextEncoder: class {
      encode(text: string) {
        return new globals.Uint8Array(new TextEncoder().encode(text))
      }
    },
    btoa,
    atob,
  })
}

/** Views, files and the like go through as they are: the application only hands them back. */
function isData(value: unknown): boolean {
  return Array.isArray(value) || (value instanceof Object && value.constructor === Object)
}

function describe(error: unknown): string {
  return String((error as Error | undefined)?.stack ?? error)
}

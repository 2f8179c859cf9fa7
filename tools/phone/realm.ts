/** Where the application runs: without anything of Node, and with copies of what the phone gives to it. */

import vm from 'node:vm'
import type { Emitter } from './emitter'

/** Node's engine has them. Hermes hasn't, or not in every version that phones run. */
const ABSENT_IN_HERMES = `
  Atomics FinalizationRegistry Iterator SharedArrayBuffer WebAssembly
  Intl.DisplayNames Intl.ListFormat Intl.Locale Intl.PluralRules Intl.RelativeTimeFormat Intl.Segmenter
  Array.fromAsync Map.groupBy Object.groupBy Promise.try Promise.withResolvers
  Array.prototype.toReversed Array.prototype.toSorted Array.prototype.toSpliced Array.prototype.with
  Set.prototype.difference Set.prototype.intersection Set.prototype.union`
const REMOVE = ABSENT_IN_HERMES.trim().replace(/\S+/g, 'delete $&;')

const FRAME = 16
/** In ms. Nobody who looks at the screen waits for what comes later: a notice that goes by itself, say. */
const SOON = 1_000

type Globals = typeof globalThis & Record<string, unknown>
type Method = (...args: never[]) => unknown
type Work = (...args: unknown[]) => unknown

/** Parameters of Expo's modules may be left out. */
type Calls = 'complete' | 'mayOmit'

export type Realm = ReturnType<typeof openRealm>

export function openRealm() {
  const context = vm.createContext({})
  vm.runInContext(REMOVE, context)
  const globals: Globals = vm.runInContext('globalThis', context)
  /** What the application threw and nobody caught. */
  const failures: string[] = []
  const fail = (error: unknown) => failures.push(String((error as Error | null)?.stack ?? error))
  let isAlive = true

  /** Calls the application. Nothing reaches it any more once it has been killed. */
  const enter = (work: () => unknown) => {
    if (!isAlive) return
    try {
      work()
    } catch (error) {
      fail(error)
    }
  }

  /** Whether the screen stands still only after each. */
  const timers = new Map<number, boolean>()
  const later = (work: () => unknown, ms = 0) => {
    const timer = setTimeout(() => {
      timers.delete(Number(timer))
      enter(work)
    }, ms)
    timers.set(Number(timer), ms < SOON)
    return Number(timer)
  }
  const again = (work: () => unknown, ms = 0) => {
    const timer = Number(setInterval(() => enter(work), ms))
    timers.set(timer, false)
    return timer
  }
  const forget = (timer: number) => {
    clearTimeout(timer)
    timers.delete(timer)
  }
  let skipped = 0
  const now = () => performance.now() + skipped

  /** Copies data, as the way from the phone to the application does. Views, files and the like go as they are. */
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
    if (Array.isArray(value)) return globals.Array.from(value, give)
    if (!(value instanceof Object) || value.constructor !== Object) return value
    const copy = new globals.Object()
    for (const [name, part] of Object.entries(value)) {
      const given = typeof part === 'function' ? offerMethod(name, part, 'mayOmit') : give(part)
      Reflect.set(copy, name, given)
    }
    return copy
  }

  const offerMethod = (name: string, method: Method, calls: Calls) =>
    function offered(this: unknown, ...args: unknown[]) {
      const missing = method.length - args.length
      if (missing < 0 || (missing > 0 && calls === 'complete')) {
        throw new globals.Error(`${name} takes ${method.length} arguments, not ${args.length}`)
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

  const callable = new Map<string, () => Emitter>()
  // What React Native's own engine brings besides the language.
  Object.assign(globals, {
    setTimeout: (work: Work, ms?: number, ...args: unknown[]) => later(() => work(...args), ms),
    setInterval: (work: Work, ms?: number, ...args: unknown[]) => again(() => work(...args), ms),
    requestAnimationFrame: (work: Work) => later(() => work(now()), FRAME),
    clearTimeout: forget,
    clearInterval: forget,
    cancelAnimationFrame: forget,
    nativePerformanceNow: now,
    nativeLoggingHook() {},
    RN$Bridgeless: true,
    RN$useAlwaysAvailableJSErrorHandling: true,
    RN$handleException: (error: unknown) => fail(error) > 0,
    RN$registerCallableModule: (name: string, load: () => Emitter) => callable.set(name, load),
    HermesInternal: { hasPromise: () => true, enablePromiseRejectionTracker() {} },
    TextEncoder: class {
      encode(text: string) {
        return new globals.Uint8Array(new TextEncoder().encode(text))
      }
    },
    btoa,
    atob,
  })

  return {
    globals,
    failures,
    run: (script: vm.Script) => enter(() => script.runInContext(context)),
    give,
    offer,
    enter,
    later,
    forget,
    isBusy: () => [...timers.values()].includes(true),
    /** So much later the application takes it to be at once. */
    skip(ms: number) {
      skipped += ms
    },
    /** An event of the device, for all who listen. */
    tell: (event: string, payload: unknown = null) =>
      enter(() => callable.get('RCTDeviceEventEmitter')?.().emit(event, give(payload))),
    kill() {
      isAlive = false
      for (const timer of timers.keys()) clearTimeout(timer)
    },
  }
}

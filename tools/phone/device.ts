import type { Bluetooth } from './bluetooth'
import type { Memory } from './memory'
import type { Realm } from './realm'
import type { Views } from './views'

export type Members = Readonly<Record<string, unknown>>

/** Native modules by the package that brings them. */
export type Packages = Readonly<Record<string, Readonly<Record<string, Members>>>>

export interface Alert {
  readonly title: string
  readonly message: string
  readonly buttons: readonly string[]
  readonly press: (button: string) => void
}

export interface Device {
  readonly realm: Realm
  readonly views: Views
  /** Where everything is that the phone keeps. */
  readonly folder: string
  readonly server: string
  readonly memory: Memory
  /** Android closes them when it ends the application. */
  readonly databases: Set<{ readonly close: () => unknown }>
  readonly bluetooth: Bluetooth
  /** What a build for Android links. */
  readonly packages: ReadonlySet<string>
  readonly state: { isOnline: boolean; alert?: Alert | undefined }
}

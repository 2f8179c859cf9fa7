import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { PrintedReceipt } from '../virtualPrinter/paper'
import { openRealm } from './realm'
import { openViews } from './views'

export interface PhoneOptions {
  /** Keeps what stays when the application is killed. */
  readonly folder: string
  /** The address of the application's server. */
  readonly server: string
}

/** Native modules by the package that brings them. */
export type Packages = Readonly<Record<string, Readonly<Record<string, object>>>>

export type Device = ReturnType<typeof openDevice>

export function openDevice({ folder, server }: PhoneOptions) {
  mkdirSync(join(folder, 'cache'), { recursive: true })
  const realm = openRealm()
  /** Android closes them when it ends the application. */
  const databases = new Set<{ readonly close: () => unknown }>()
  const receipts: PrintedReceipt[] = []
  return {
    folder,
    server,
    realm,
    views: openViews(realm),
    memory: openMemory(join(folder, 'memory.json')),
    databases,
    bluetooth: { isOn: true, receipts },
    state: { isOnline: true, beforeCamera: '' } as State,
  }
}

interface State {
  isOnline: boolean
  alert?:
    | { text: string; buttons: (string | undefined)[]; press: (button: string) => void }
    | undefined
  /** The words on it. */
  beforeCamera: string
  /** By another application. */
  openedLink?: string
  /** Given while the phone listens. */
  hear?: ((sentence: string) => void) | undefined
}

/** Short texts that outlast the application. */
function openMemory(file: string) {
  const texts = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {}
  return {
    get: (key: string): string | null => texts[key] ?? null,
    set(key: string, text: string | null) {
      texts[key] = text
      writeFileSync(file, JSON.stringify(texts))
    },
  }
}

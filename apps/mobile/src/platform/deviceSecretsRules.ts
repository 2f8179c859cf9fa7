import { createCallOrder } from './callOrder'

/** Keeps secrets, such as the session, where other applications and a copied disk can't read them. */
export interface DeviceSecrets {
  /** Null also for a text that can no longer be read. */
  get(name: string): Promise<string | null>
  /** False where there is no protected place: the text was not kept at all. */
  set(name: string, text: string): Promise<boolean>
  remove(name: string): Promise<void>
}

/** Each call begins when the one before has ended, so that a sign-out never overtakes a sign-in. */
export function inCallOrder(storage: DeviceSecrets): DeviceSecrets {
  const next = createCallOrder()
  return {
    get: (name) => next(() => storage.get(name)),
    set: (name, text) => next(() => storage.set(name, text)),
    remove: (name) => next(() => storage.remove(name)),
  }
}

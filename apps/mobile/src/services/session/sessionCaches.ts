/**
 * What features remember in memory of the shop's records: rows of a picker, a conversation, a list that is
 * watched. It goes whenever the user signs out or the device's data is wiped.
 */

import { runEveryStep } from './everyStep'

const clearings = new Set<() => void>()

export function registerSessionCache(clear: () => void): void {
  clearings.add(clear)
}

export function clearSessionScopedInMemoryCaches(): Promise<void> {
  return runEveryStep([...clearings])
}

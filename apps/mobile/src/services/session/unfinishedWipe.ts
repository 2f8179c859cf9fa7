/** A wipe that the server has asked for is owed until the device is empty, however often the application dies. */

import type { SessionNeeds } from './sessionNeeds'

type Storage = Pick<SessionNeeds, 'keyValue'>

const KEY = 'unfinished-security-wipe'

export function beginWipe({ keyValue }: Storage, reason: string): Promise<void> {
  return keyValue.set(KEY, reason)
}

/** Why the device has to be emptied; null when it hasn't. */
export function readUnfinishedWipe({ keyValue }: Storage): Promise<string | null> {
  return keyValue.get(KEY)
}

export function endWipe({ keyValue }: Storage): Promise<void> {
  return keyValue.remove(KEY)
}

/** The latest time that the server has named: the clock of a phone can be set by anybody. */

import { BehaviorSubject, type Observable } from 'rxjs'
import { createLogger } from '../../log/logger'
import { keyValue } from '../../platform/keyValue'

export const SERVER_TIME_STORAGE_KEY = '@corvane/lastSeenServerTime'

const logger = createLogger('serverTimeStore')
const lastSeen = new BehaviorSubject<number | null>(null)
const clockError = new BehaviorSubject(0)
let hydration: Promise<void> | undefined

/** Null until the stored time was read. */
export function getLastSeenServerTime(): number | null {
  return lastSeen.value
}

export function observeLastSeenServerTime(): Observable<number | null> {
  void hydrate()
  return lastSeen.asObservable()
}

/** How far this device's clock was ahead of the server's at its latest answer, in milliseconds. */
export function observeClockError(): Observable<number> {
  return clockError.asObservable()
}

/** Takes the text of a Date header. The recorded clock never goes back. */
export async function recordServerTime(date: string | null | undefined): Promise<void> {
  const time = Date.parse(date ?? '')
  if (!(time > 0)) return
  clockError.next(Date.now() - time)
  await hydrate()
  if (time <= (lastSeen.value ?? 0)) return
  lastSeen.next(time)
  await keyValue
    .set(SERVER_TIME_STORAGE_KEY, String(time))
    .catch((error) => logger.debug('persist failed', error))
}

function hydrate(): Promise<void> {
  hydration ??= readStored()
  return hydration
}

async function readStored(): Promise<void> {
  try {
    const time = Number(await keyValue.get(SERVER_TIME_STORAGE_KEY))
    if (Number.isFinite(time) && time > 0) lastSeen.next(time)
  } catch (error) {
    logger.debug('hydrate failed', error)
  }
}

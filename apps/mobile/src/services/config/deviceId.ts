/*
 * Gives this installation a lasting id, read from storage or made and stored on first use.
 */
import { createLogger } from '../../log/logger'
import { keyValue } from '../../platform/keyValue'
import { randomId } from '../../platform/randomId'

const STORAGE_KEY = 'device_installation_id'

const logger = createLogger('DeviceId')
let reading: Promise<string> | undefined

/** Names this installation for as long as its storage lasts, whoever is signed in. */
export function getDeviceId(): Promise<string> {
  // Callers that overlap share one read; otherwise two of them on a first start could each make an
  // id. It is cleared afterwards, so a later call reads storage again.
  reading ??= readOrMake().finally(() => {
    reading = undefined
  })
  return reading
}

async function readOrMake(): Promise<string> {
  try {
    const stored = await keyValue.get(STORAGE_KEY)
    if (stored) return stored
    const made = randomId()
    await keyValue.set(STORAGE_KEY, made)
    return made
  } catch (error) {
    logger.error('Failed to get/set deviceId', error)
    // Not stored, so a later call tries storage afresh and may return another id.
    return `temp-${Date.now()}`
  }
}

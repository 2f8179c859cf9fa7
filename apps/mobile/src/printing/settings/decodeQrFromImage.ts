import { createLogger } from '../../log/logger'
import type { CodeInSight } from '../../platform/camera/cameraTypes'
import { readCodesOfPicture } from '../../platform/camera/LiveCamera'

const logger = createLogger('QrDecode')

/** Undefined where no QR code can be read. Never fails. What a payment code says is nothing for the log. */
export async function decodeQrFromImageUri(address: string): Promise<string | undefined> {
  const begin = performance.now()
  const elapsedMs = () => Math.round(performance.now() - begin)
  try {
    const payload = findPayload(await readCodesOfPicture(address, 'qr'))
    logger.info('[QrDecode] scan done', { payloadLength: payload?.length, elapsedMs: elapsedMs() })
    return payload
  } catch (error) {
    logger.warn('[QrDecode] scan failed', { error, elapsedMs: elapsedMs() })
    return undefined
  }
}

export function findPayload([code]: readonly CodeInSight[]): string | undefined {
  return code?.value.trim() || undefined
}

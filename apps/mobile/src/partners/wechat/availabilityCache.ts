/** Whether the business has a mini-program: asked once, and remembered for the business that asked. */

import type { WechatMpAvailability } from '@corvane/shared/records'
import { createLogger } from '../../log/logger'

const logger = createLogger('useWechatMpAvailability')

/** What a probe that failed counts as. The next one asks again. */
const UNKNOWN: WechatMpAvailability = { available: false, reason: 'not_configured' }

export function createAvailabilityCache(
  ask: () => Promise<WechatMpAvailability>,
  currentTenantId: () => string,
) {
  const known = new Map<string, WechatMpAvailability>()
  const pending = new Map<string, Promise<WechatMpAvailability>>()

  const probe = (tenantId: string): Promise<WechatMpAvailability> => {
    // Only the newest probe of a business may say what is remembered of it.
    const isNewest = () => pending.get(tenantId) === answer
    const answer: Promise<WechatMpAvailability> = ask()
      .then((availability) => {
        if (isNewest()) known.set(tenantId, availability)
        return availability
      })
      .catch((error: unknown) => {
        logger.warn('Failed to probe WeChat MP availability', error)
        return UNKNOWN
      })
      .finally(() => {
        if (isNewest()) pending.delete(tenantId)
      })
    pending.set(tenantId, answer)
    return answer
  }

  return {
    peek: () => known.get(currentTenantId()),
    load(force = false): Promise<WechatMpAvailability> {
      const tenantId = currentTenantId()
      const remembered = known.get(tenantId)
      if (remembered && !force) return Promise.resolve(remembered)
      return (force ? undefined : pending.get(tenantId)) ?? probe(tenantId)
    },
    clear() {
      known.clear()
      pending.clear()
    },
  }
}

/*
 * Moves the signed-in user to another shop of the same tenant. The target is checked first, then
 * unsent work is settled while the old shop is still the current one, and only then is the session
 * user changed and a synchronisation requested. Refusals travel as errors up to switchShop, which
 * turns them into an alert and false; a cancelled question or a stale session gives false without
 * an alert.
 */
import { createLogger } from '../../log/logger'
import { looksTechnical } from '../errors/userErrorMessage'
import { getSessionUser, whileLoading } from './authState'
import type { SessionUser } from './credentials'
import { bumpAuthSessionGeneration } from './generation'
import { inSession, SessionMovedOn } from './sameSession'
import type { SessionNeeds } from './sessionNeeds'
import { changeSessionUser } from './sessionUser'
import { settleUnsentWork } from './unsentWork'

const logger = createLogger('useShopActions')

/** True when the user works in the shop now. Never fails: why it was refused is shown in an alert. */
export async function switchShop(needs: SessionNeeds, shopId: string): Promise<boolean> {
  const user = getSessionUser()
  if (!user) return false
  const generation = bumpAuthSessionGeneration()
  return whileLoading(async () => {
    try {
      return await moveTo(needs, { user, shopId, generation })
    } catch (error) {
      if (error instanceof SessionMovedOn) {
        logger.warn('Skipped stale shop switch', { userId: user.id, shopId })
        return false
      }
      logger.error('Failed to switch shop', error)
      void needs.showAlert({ title: '切换失败', message: describeFailure(error) })
      return false
    }
  })
}

/** The refusals below are written for the user; what storage or the database says is not. */
function describeFailure(error: unknown): string {
  const message = error instanceof Error ? error.message : ''
  return message === '' || looksTechnical(message) ? '门店切换失败，请重试' : message
}

interface Move {
  readonly user: SessionUser
  readonly shopId: string
  readonly generation: number
}

async function moveTo(needs: SessionNeeds, { user, shopId, generation }: Move): Promise<boolean> {
  const isOwnShop = user.shops.some((shop) => shop.id === shopId && shop.tenantId === user.tenantId)
  if (!isOwnShop) throw new Error('目标门店不存在或不属于当前租户')
  // Already there: this counts as success, and the user isn't asked about unsent work.
  if (shopId === user.shopId) return true
  const isSettled = await inSession(generation)(settleUnsentWork(needs))
  if (!isSettled) return false
  // Builds on the current user, not on the one read at the start, because the questions about
  // unsent work may have stood open for long.
  const isMoved = await changeSessionUser(user.token, (current) => ({ ...current, shopId }))
  if (!isMoved) return false
  logger.info('Shop switch completed', { shopId })
  // Not awaited: the switch is complete even if this synchronisation fails, and the catch keeps
  // the failure to a log line.
  needs.sync
    .requestSync('post_shop_switch')
    .catch((error: unknown) => logger.warn('Post-switch sync failed', error))
  return true
}

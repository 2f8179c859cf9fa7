/*
 * Runs one share attempt from the tap to its outcome: it asserts that WeChat can share, prepares a
 * card from the sale's tenant, bill number and shop name, then hands that card over. A failure at
 * one of these steps goes to tellWhy, which chooses between a specific alert and a general one.
 * The busy flag goes up before the first step and comes down however the attempt ends.
 */
import { useState } from 'react'
import { useDatabase } from '../../../database/DatabaseProvider'
import { createLogger } from '../../../log/logger'
import { showAlert } from '../../../platform/alert'
import { ErrorHandler } from '../../../services/errors/errorHandler'
import { useShopDisplayName } from '../../../services/shops/useShopDisplayName'
import {
  assertWeChatCanShare,
  shareMiniProgramCard,
  WeChatShareTimeoutError,
  WeChatShareUnavailableError,
} from '../../../services/wechat/shareMiniProgramCard'
import { prepareTicketShare, SalesOrderTicketShareError } from './salesOrderTicket'
import type { BilledDocument } from './useShareSalesOrder'

const logger = createLogger('TicketShare')

/** Sends a sale to its customer as a card in WeChat. Whoever holds its ticket reads the sale: no log has it. */
export function useSalesOrderTicketShare(order: BilledDocument | undefined) {
  const database = useDatabase()
  const shopName = useShopDisplayName(order?.shopId ?? '')
  const [isSharingTicket, setSharing] = useState(false)
  const shareTicket = async (): Promise<void> => {
    if (!order) return
    const { tenantId, billNo } = order
    logger.info('Sharing a ticket', { billNo })
    setSharing(true)
    try {
      // Comes first so that no ticket is prepared when WeChat can't take the card: a throw here
      // skips both later steps.
      await assertWeChatCanShare()
      const card = await prepareTicketShare({ database, tenantId, billNo, shopName })
      await shareMiniProgramCard(card)
    } catch (error) {
      tellWhy(error)
    } finally {
      setSharing(false)
    }
  }
  return { shareTicket: () => void shareTicket(), isSharingTicket }
}

/**
 * The three known errors bring a message of their own, shown as it is. Anything else gets fixed
 * wording through ErrorHandler.
 */
function tellWhy(error: unknown): void {
  if (
    error instanceof SalesOrderTicketShareError ||
    error instanceof WeChatShareUnavailableError ||
    error instanceof WeChatShareTimeoutError
  ) {
    void showAlert({ title: '无法分享电子小票', message: error.message })
    return
  }
  ErrorHandler.presentSceneError(error, '分享失败', '电子小票分享未成功，请稍后重试')
}

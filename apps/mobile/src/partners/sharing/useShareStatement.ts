/*
 * Turns a statement on the screen into a link that the customer can open. shareStatement first
 * refuses when offline or when there are too many items, then lets createLink read the goods,
 * build the snapshot and post it. The link that comes back is offered in an alert, to be opened or
 * copied. The submit guard keeps a second tap from posting again while the first is under way.
 */
import {
  createCustomerStatementResponseSchema,
  ENDPOINTS,
  STATEMENT_LIMITS,
} from '@corvane/shared/records'
import { useDatabase } from '../../database/DatabaseProvider'
import { showAlert } from '../../platform/alert'
import { copyText } from '../../platform/clipboard'
import { openLink } from '../../platform/openLink'
import { useSubmitGuard } from '../../screenData/form/useSubmitGuard'
import { useVisibleSalesCreator } from '../../screenData/lists/useVisibleSalesCreator'
import { useErrorHandler } from '../../services/errors/useErrorHandler'
import { apiClient, requestJson } from '../../services/network/restClient'
import { useIsDeviceOffline } from '../../services/offline/useIsDeviceOffline'
import { useAppSession } from '../../services/session/useAppSession'
import { useSpecAxisLabelsPrefsStore } from '../../services/settings/specAxisLabels'
import { useShopDisplayName } from '../../services/shops/useShopDisplayName'
import { showToast } from '../../services/toastStore'
import type { DateRange } from '../../ui/calendar/datePresets'
import { formatDate } from '../../ui/dates'
import { type PartnerStatement, seenItems } from '../data/statement'
import { buildSharedStatement } from './sharedStatement'
import { readStatementLines } from './statementLines'

interface SharedCustomer {
  readonly id: string
  readonly name: string
}

/** Freezes what is on the screen and makes a link of it for the customer. */
export function useShareStatement({ id: customerId, name: customerName }: SharedCustomer) {
  const database = useDatabase()
  const { tenantId, shopId } = useAppSession()
  const shopName = useShopDisplayName(shopId)
  const specAxisLabels = useSpecAxisLabelsPrefsStore(({ labels }) => labels)
  const soldBy = useVisibleSalesCreator()
  const isOffline = useIsDeviceOffline()
  const { handleErrorWithTitle } = useErrorHandler()
  const { guard, pending } = useSubmitGuard('customer statement')

  // Throws on a failed read, request or answer, and leaves the reporting to shareStatement.
  const createLink = async (statement: PartnerStatement, range: DateRange): Promise<string> => {
    const [periodStart, periodEnd] = [formatDate(range.startDate), formatDate(range.endDate)]
    const meta = {
      customerName,
      shopName,
      periodStart,
      periodEnd,
      generatedAt: new Date().toISOString(),
      specAxisLabels,
    }
    // Goods are read only for the items that seenItems returns. The snapshot is still built from
    // the whole statement, so any other document appears in it without lines.
    const billNos = seenItems(statement, soldBy).map(({ eventNo }) => eventNo)
    const lines = await readStatementLines(database, tenantId, billNos)
    const snapshot = buildSharedStatement(statement, meta, lines)
    const answer = await requestJson(apiClient, {
      url: ENDPOINTS.customerStatements.root,
      method: 'POST',
      body: { customerId, shopId, periodStart, periodEnd, snapshot },
    })
    // An answer of another shape throws here, before an unusable link could be offered.
    return createCustomerStatementResponseSchema.parse(answer).data.shareUrl
  }

  return {
    isSharing: pending,
    async shareStatement(statement: PartnerStatement, range: DateRange): Promise<void> {
      if (isOffline) {
        showToast('当前离线，联网后可分享对账单')
        return
      }
      const { documents } = STATEMENT_LIMITS
      // Too many documents are refused, not cut as the lines of a document are: leaving some out
      // would make the statement disagree with its balances.
      if (statement.items.length > documents) {
        const message = `这段时间有 ${statement.items.length} 笔往来，一次最多分享 ${documents} 笔，请选短一些的时间。`
        return void showAlert({ title: '对账单太长', message })
      }
      try {
        // The lock is released after success too, so the same statement can be shared again.
        const shared = await guard.runExclusiveResult(() => createLink(statement, range), {
          keepLockedOnSuccess: false,
        })
        // Any other status means that createLink gave no link in this call, and nothing is shown.
        // Offering the link is awaited inside the try, so a failure to open or copy it is reported
        // as well.
        if (shared.status === 'done') await offerLink(shared.value, customerName)
      } catch (error) {
        handleErrorWithTitle(error, '对账单未生成', 'Share customer statement')
      }
    },
  }
}

/** It may come late, when another customer is on the screen. */
async function offerLink(url: string, customerName: string): Promise<void> {
  // The answer is told by its button text, so a label changed here must be changed in the
  // comparisons below.
  const answer = await showAlert({
    title: '对账单已生成',
    message: `把链接发给${customerName}，30 天内可打开。`,
    buttons: [{ text: '关闭', style: 'cancel' }, { text: '打开' }, { text: '复制链接' }],
  })
  if (answer?.text === '打开') await openLink(url)
  // Ends here after opening, closing or dismissing the alert.
  if (answer?.text !== '复制链接') return
  // If copying fails, the link is shown as text, so it isn't lost.
  const isCopied = await copyText(url)
  if (isCopied) showToast('链接已复制')
  else await showAlert({ title: '请手动复制链接', message: url })
}

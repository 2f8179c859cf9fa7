/** The page of the customers' mini-program that shows one sale. */

import {
  createDocumentTicketResponseSchema,
  ENDPOINTS,
  UserFacingError,
} from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { findLatestHeaderByBillNo } from '../../../database/queries/versionedRows'
import { apiClient, requestJson } from '../../../services/network/restClient'
import { useSyncStore } from '../../../services/sync/requests/syncStore'
import type { MiniProgramCard } from '../../../services/wechat/shareMiniProgramCard'

export class SalesOrderTicketShareError extends UserFacingError {
  override name = 'SalesOrderTicketShareError'
}

export interface TicketedSale {
  readonly database: Database
  readonly tenantId: string
  readonly billNo: string
  readonly shopName: string
}

/** The server knows a sale once it has been synchronised. */
export async function prepareTicketShare({
  database,
  tenantId,
  billNo,
  shopName,
}: TicketedSale): Promise<MiniProgramCard> {
  const isOnServer = async () => {
    const order = await findLatestHeaderByBillNo(database, 'sales_orders', { tenantId, billNo })
    return order?.syncStatus === 'synced'
  }
  if (!(await isOnServer())) {
    // For other reasons a synchronisation that began a moment ago, before the sale, would do.
    await useSyncStore.getState().requestSync('post_write')
    if (!(await isOnServer())) {
      throw new SalesOrderTicketShareError('单据还没有同步到服务器，请联网后再试')
    }
  }
  const answer = await requestJson(apiClient, {
    url: ENDPOINTS.documentTickets.root,
    method: 'POST',
    body: { table: 'sales_orders', billNo },
  })
  const { path } = createDocumentTicketResponseSchema.parse(answer).data
  return { path, title: `${shopName} · 销售单` }
}

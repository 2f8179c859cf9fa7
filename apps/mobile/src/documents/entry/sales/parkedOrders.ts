/** The list of parked sales of a shop: put on it, taken off it, brought back into the cart. */

import type { Database } from '@nozbe/watermelondb'
import { Q } from '@nozbe/watermelondb'
import { map, type Observable } from 'rxjs'
import { dbWriter } from '../../../bookkeeping/dbWriter'
import {
  findParkedOrder,
  prepareUnpark,
  readParkedOrder,
  SALES_DRAFT_STATUS,
} from '../../../cart/salesDraft/parkedOrder'
import { generateShortId } from '../../../cart/tempIds'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { writeCarts } from '../../../cart/ui/stores/writtenCarts'
import { recordsOf } from '../../../database/models'
import { observeRows } from '../../../database/objectLayer/liveQueries'
import { setFields } from '../../../database/recordClass'
import { showAlert } from '../../../platform/alert'
import { getLastSeenServerTime } from '../../../services/network/serverTime'
import type { Clerk } from '../../../services/rights/useClerk'
import { buildRequiredUserSyncWriteOptions } from '../../../services/rights/writeOptions'
import { fillScenes } from '../prefill/fillScenes'
import { NO_GAPS } from '../prefill/load'
import { salesCheckout } from './checkout'
import {
  buildSalesDraftSnapshot,
  partitionSalesDraftItemsForRestore,
  readDraftSnapshot,
  readDraftSummary,
  type SalesDraftSummary,
} from './parkedSnapshot'

export interface ParkedOrder {
  readonly id: string
  readonly parkedAt: Date
  readonly summary: SalesDraftSummary
  readonly remark: string
}

/** Newest first. */
export function observeParkedOrders(
  database: Database,
  { tenantId, shopId }: Pick<Clerk, 'tenantId' | 'shopId'>,
): Observable<readonly ParkedOrder[]> {
  const ofShop = [Q.where('tenant_id', tenantId), Q.where('shop_id', shopId)]
  const orders = recordsOf(database, 'sales_drafts').query(...ofShop, Q.where('is_deleted', false))
  return observeRows([orders]).pipe(
    map((rows) =>
      rows
        .filter(({ expiresAt }) => expiresAt.getTime() > latestKnownTime())
        .sort((a, b) => b.createdAt.getTime() - a.createdAt.getTime())
        .flatMap(({ id, createdAt, summaryJson, payloadJson }) => {
          const summary = readDraftSummary(summaryJson)
          if (!summary) return []
          const remark = readDraftSnapshot(payloadJson)?.checkout.remark ?? ''
          return [{ id, parkedAt: createdAt, summary, remark }]
        }),
    ),
  )
}

/**
 * Empties the cart. A sale that was parked before takes the place of what it was parked as. If that is gone, another
 * device may have sold it, which the user is told.
 */
export async function parkSale(database: Database, clerk: Clerk): Promise<void> {
  const { tenantId, shopId, userId } = clerk
  const checkout = salesCheckout.read()
  const sales = getCartSceneItems('sales')
  // Of a clock that is behind, the others would think that the sale has expired already.
  const now = Math.max(Date.now(), latestKnownTime())
  const snapshot = buildSalesDraftSnapshot(clerk, sales, checkout, now)
  const { parkedOrderId } = checkout
  const park = async () => {
    const earlier = parkedOrderId ? await findParkedOrder(database, parkedOrderId) : undefined
    const parked = recordsOf(database, 'sales_drafts').prepareCreate((row) => {
      row._raw.id = snapshot.draftId
      setFields(row, {
        tenantId,
        shopId,
        status: SALES_DRAFT_STATUS.ACTIVE,
        expiresAt: new Date(snapshot.expiresAt),
        createdBy: userId,
        payloadJson: JSON.stringify(snapshot),
        summaryJson: JSON.stringify(snapshot.summary),
        isDeleted: false,
      })
    })
    return {
      ops: [parked, ...(earlier ? [prepareUnpark(earlier, userId)] : [])],
      result: { isEarlierGone: parkedOrderId !== null && !earlier },
    }
  }
  const { isEarlierGone } = await writeCarts(
    database,
    { parkedOrderId: snapshot.draftId },
    { sales },
    () => dbWriter(database, park, buildRequiredUserSyncWriteOptions(clerk)),
  )
  if (isEarlierGone) {
    const message = '它可能已在其他设备开单。现在重新挂起了，开单前请先核对。'
    void showAlert({ title: GONE_PARKED_ORDER, message })
  }
}

export const GONE_PARKED_ORDER = '这张挂单已不在取单列表里'

/** The answer is what the user should read, if anything. The order stays on the list until it is sold. */
export async function restoreParkedOrder(
  database: Database,
  { tenantId }: Pick<Clerk, 'tenantId'>,
  id: string,
): Promise<string | undefined> {
  const [order] = await readParkedOrder(database, id)
  const snapshot = order && readDraftSnapshot(order.payloadJson)
  if (!snapshot) return '这张挂单无法读取，请重新开单。'
  const restored = await partitionSalesDraftItemsForRestore(database, tenantId, snapshot.items)
  if (!restored.ok) return restored.message
  await fillScenes(['sales'], 'replace', async () => {
    // Other lines than those that were parked: these are known to be gone from the cart.
    const lines = restored.items.map((line) => ({ ...line, id: generateShortId(10) }))
    useCartStore.getState().replaceSceneItems('sales', lines)
    salesCheckout.change({ ...snapshot.checkout, parkedOrderId: id })
    return NO_GAPS
  })
  return restored.reminderMessage
}

/** In the cart it goes on as an ordinary sale. */
export async function deleteParkedOrder(
  database: Database,
  clerk: Clerk,
  id: string,
): Promise<void> {
  await takeOff(database, clerk, () => readParkedOrder(database, id), SALES_DRAFT_STATUS.DELETED)
  if (salesCheckout.read().parkedOrderId === id) salesCheckout.change({ parkedOrderId: null })
}

/** They are hidden already; this tells the other devices. */
export function removeExpiredParkedOrders(database: Database, clerk: Clerk): Promise<void> {
  const { tenantId, shopId } = clerk
  const expired = recordsOf(database, 'sales_drafts').query(
    Q.where('tenant_id', tenantId),
    Q.where('shop_id', shopId),
    Q.where('is_deleted', false),
    Q.where('expires_at', Q.lte(latestKnownTime())),
  )
  return takeOff(database, clerk, () => expired.fetch(), SALES_DRAFT_STATUS.EXPIRED)
}

async function takeOff(
  database: Database,
  clerk: Clerk,
  read: () => ReturnType<typeof readParkedOrder>,
  status: 'deleted' | 'expired',
): Promise<void> {
  await dbWriter(
    database,
    async () => {
      const orders = await read()
      return {
        ops: orders.map((order) => prepareUnpark(order, clerk.userId, status)),
        result: undefined,
      }
    },
    buildRequiredUserSyncWriteOptions(clerk),
  )
}

/** A clock that is ahead would take the parked sales from all devices. */
function latestKnownTime(): number {
  return getLastSeenServerTime() ?? 0
}

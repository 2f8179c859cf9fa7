/** Leads from a partner's page to the documents behind its figures. */

import { type Database, Q } from '@nozbe/watermelondb'
import { ofShop } from '../../database/queries/liveRows'
import { latestByTenant } from '../../database/queries/versionedRows'
import type { RouteParams } from '../../ui/navigation/routes'
import type { MainNavigation } from '../../ui/navigation/useMainNavigation'

type Navigation = Pick<MainNavigation, 'navigate'>
type RelatedDocs = RouteParams['PartnerRelatedDocs']

/**
 * The type picks the screen, and the bill number finds the document on it or in the local
 * database.
 */
export interface BusinessDocItem {
  readonly eventType: string
  readonly billNo: string
}

/** Does nothing for a document that isn't on this device. */
export async function openPartnerBusinessDoc({
  database,
  navigation,
  tenantId,
  shopId,
  item: { eventType, billNo },
}: {
  readonly database: Database
  readonly navigation: Navigation
  readonly tenantId: string
  readonly shopId?: string | undefined
  readonly item: BusinessDocItem
}): Promise<void> {
  // Exchanges and purchase returns are opened by bill number, so they need neither a tenant nor a
  // lookup.
  if (eventType === 'sales_exchange') return navigation.navigate('SalesExchangeDetail', { billNo })
  if (eventType === 'purchase_return')
    return navigation.navigate('PurchaseReturnDetail', { billNo })
  // Orders are opened by row id, which has to be looked up under the tenant first.
  if (!tenantId) return
  // Every type that gets this far and isn't 'purchase_order' is looked up among the sales orders.
  const isPurchase = eventType === 'purchase_order'
  const [order] = await latestByTenant(
    database,
    isPurchase ? 'purchase_orders' : 'sales_orders',
    tenantId,
    Q.where('bill_no', billNo),
    ...ofShop(shopId),
    Q.take(1),
  ).fetch()
  // With no matching row there is no id to open, so the user stays on the page.
  if (!order) return
  navigation.navigate(isPurchase ? 'PurchaseOrderDetail' : 'SalesOrderDetail', {
    orderId: order.id,
  })
}

export function navigateToPartnerRelatedDocs(navigation: Navigation, params: RelatedDocs): void {
  navigation.navigate('PartnerRelatedDocs', params)
}

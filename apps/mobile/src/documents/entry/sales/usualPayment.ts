import {
  PAYMENT_METHOD_PICKER_VALUES,
  type PaymentMethod,
  REFERENCE_TYPES,
} from '@corvane/shared/ledger'
import { type Database, Q } from '@nozbe/watermelondb'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { liveByTenant } from '../../../database/queries/liveRows'
import type { ShopOfTenant } from '../../../queries/stock/productBalances'
import { USUAL_PAYMENT_METHOD } from '../frame/formFields'
import { salesCheckout } from './checkout'

const LATEST_SALES = 5

/** Most of a shop's customers pay alike: a sale begins as most of the latest were paid. */
export async function payAsUsual(
  database: Database,
  { tenantId, shopId }: ShopOfTenant,
): Promise<void> {
  const formOf = () => useCartStore.getState().forms.sales
  const begun = formOf()
  const latest = await liveByTenant(
    database,
    'receipts',
    tenantId,
    Q.where('shop_id', shopId),
    Q.where('reference_type', REFERENCE_TYPES.SALES),
    Q.sortBy('receipt_date', Q.desc),
    Q.take(LATEST_SALES),
  ).fetch()
  const isUsual = (method: PaymentMethod) =>
    latest.filter(({ paymentMethod }) => paymentMethod === method).length > LATEST_SALES / 2
  const paymentMethod = PAYMENT_METHOD_PICKER_VALUES.find(isUsual) ?? USUAL_PAYMENT_METHOD
  // Another sale may have come meanwhile, with a way of its own.
  const hasBegun = getCartSceneItems('sales').length > 0 || formOf() !== begun
  if (!hasBegun) salesCheckout.change({ paymentMethod })
}

import {
  PAYMENT_METHOD_PICKER_VALUES,
  type PaymentMethod,
  REFERENCE_TYPES,
} from '@corvane/shared/ledger'
import { type Database, Q } from '@nozbe/watermelondb'
import { liveByTenant } from '../../../database/queries/liveRows'
import type { ShopOfTenant } from '../../../queries/stock/productBalances'
import { USUAL_PAYMENT_METHOD } from '../frame/formFields'

const LATEST_SALES = 5

/** Most of a shop's customers pay alike: the next sale begins as most of the latest were paid. */
export async function readUsualPayment(
  database: Database,
  { tenantId, shopId }: ShopOfTenant,
): Promise<PaymentMethod> {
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
  return PAYMENT_METHOD_PICKER_VALUES.find(isUsual) ?? USUAL_PAYMENT_METHOD
}

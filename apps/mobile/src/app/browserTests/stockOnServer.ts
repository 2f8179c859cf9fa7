/** For browser tests: goods that a business has before anybody signs in. */

import {
  makeCaller,
  makeCustomer,
  makeMovement,
  makeProduct,
  makeSku,
  pushOf,
} from '../../../../server/src/sync/testRows'
import type { Member } from './signInSteps'

/** Pieces at ¥99. */
export async function stock({ user, ask }: Member, code: string, quantity: number): Promise<void> {
  const { id: userId, tenantId, shopId } = user
  const caller = makeCaller({ userId, tenantId, shopId })
  const product = makeProduct(caller, { code, specMode: 'single', retailPrice: 99 })
  const sku = makeSku(caller, product, { retailPrice: 99 })
  const opening = { skuBusinessId: sku.businessId, quantity, type: 'init' }
  const movement = makeMovement(caller, '', { ...opening, referenceType: 'product_init' })
  const customers = [makeCustomer(caller)]
  const rows = { customers, products: [product], product_skus: [sku], stock_movements: [movement] }
  await ask('POST', 'sync/push', pushOf(rows))
}

/** For browser tests: what a business has before anybody signs in. */

import type { Page } from '@playwright/test'
import {
  callerOf,
  makeCustomer,
  makeMovement,
  makeProduct,
  makeRow,
  makeSku,
  pushOf,
} from '../../../../server/src/sync/testRows'
import { enterShop, type Member, openBusiness } from './signInSteps'

interface StockedProduct {
  readonly code: string
  readonly retailPrice?: number
  readonly costPrice?: number
  readonly barcode?: string
  readonly status?: 'inactive'
  readonly pieces?: number
}

/** Its owner is at the home, and has this product. */
export async function openShopWith(page: Page, code: string): Promise<Member> {
  // The business is opened and stocked through server requests while the page is still signed out,
  // so the first synchronisation after `enterShop` can already bring the product.
  const owner = await openBusiness(page)
  await stock(owner, { code })
  await enterShop(page, owner)
  return owner
}

/** Goods of one size, and a customer who may want them. */
export async function stock(
  { user, ask }: Member,
  ...goods: readonly StockedProduct[]
): Promise<void> {
  const caller = callerOf(user)
  // Only `code` must be given: `{ code: 'A100' }` alone yields a retail price of 99, no cost price
  // and 20 pieces. What is left in `fields` goes to the product, not to its size.
  const rows = goods.map(({ retailPrice = 99, costPrice, pieces = 20, ...fields }) => {
    const prices = { retailPrice, costPrice }
    const product = makeProduct(caller, { specMode: 'single', ...prices, ...fields })
    const sku = makeSku(caller, product, prices)
    // Pieces are not written on the product or its size: an opening movement brings them in, tied
    // to the size by its business id.
    const opening = { type: 'init', referenceType: 'product_init', quantity: pieces }
    const movement = makeMovement(caller, '', { ...opening, skuBusinessId: sku.businessId })
    return { product, sku, movement }
  })
  // Everything goes in one push, with a customer in each call, whatever the number of goods.
  const changes = pushOf({
    customers: [makeCustomer(caller)],
    products: rows.map(({ product }) => product),
    product_skus: rows.map(({ sku }) => sku),
    stock_movements: rows.map(({ movement }) => movement),
  })
  await ask('POST', 'sync/push', changes)
}

export async function addSupplier({ user, ask }: Member, name: string): Promise<void> {
  const suppliers = [makeRow(callerOf(user), { name })]
  await ask('POST', 'sync/push', pushOf({ suppliers }))
}

/*
 * Runs exchange handoffs against a test shop whose products, SKUs and customers have been marked
 * as deleted, and reads the outcome from the shared cart store and the exchange form. The steps
 * build on one another: the second handoff leaves a return line in the cart, and the quote and
 * deal price checks work on that line. Because every handoff here is in replace mode, the counts
 * are those of the latest one and not a sum.
 */
import { allCells, resolveActivePrice } from '@corvane/shared/catalog'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { BLUE, CUSTOMER, openTestShop, RED, SHIRT, SHOP } from '../../../bookkeeping/testShop'
import { applyCartLineQuoteResolution } from '../../../cart/quotes/lineQuotes'
import type { CartScene } from '../../../cart/scenes'
import { lineOf } from '../../../cart/testLines'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../../database/instance'
import { recordsOf } from '../../../database/models'
import type { SalesExchangeHandoff } from '../../../handoff/payloads'
import { exchangeForm, OUT_SCENE, RETURN_SCENE } from './form'
import { applyExchangeHandoff } from './handoff'

const database = await openTestShop()
beforeAll(() => setDatabaseInstance(database))
afterAll(() => setDatabaseInstance(undefined))

it('goods and a customer that were removed since are on an exchange that is written anew, and goods of a sale come back for others at their price', async () => {
  const { tenantId, shopId } = SHOP
  useCartStore.getState().setShopContext(shopId, tenantId)
  // All rows of the three tables are marked, so no handoff below can find its goods or its
  // customer among the living ones. Each table has its own write, since WatermelonDB refuses an
  // update outside a writer.
  for (const table of ['products', 'product_skus', 'customers'] as const) {
    const rows = await recordsOf(database, table).query().fetch()
    await database.write(async () => {
      for (const row of rows)
        await row.update((removed) => Object.assign(removed, { isDeleted: true }))
    })
  }
  const names = { productBusinessId: SHIRT, productCode: 'A1', skuBusinessId: RED }
  const items = [{ ...names, colorName: '红', sizeName: 'M', quantity: 1, unitPrice: 50 }]
  // The overrides are spread last, so a case can change any default. The result reads as return
  // lines, lines going out, name of the customer, and whether he is locked.
  const take = async (handoff: Partial<SalesExchangeHandoff>) => {
    const goods = { returnItems: items, outItems: items, customer: CUSTOMER, lockCustomer: true }
    await applyExchangeHandoff(
      { handoffId: '1', source: 'copy', mode: 'replace', ...goods, ...handoff },
      { database, tenantId, shopId },
    )
    const count = (scene: CartScene) => getCartSceneItems(scene).length
    const { selectedCustomer, customerLock } = exchangeForm.read()
    return [count(RETURN_SCENE), count(OUT_SCENE), selectedCustomer?.name, customerLock.locked]
  }
  // A reopened exchange keeps both lists and the customer's name. The lock stays off although
  // lockCustomer is set, because the name comes from the handoff and not from a customer found in
  // the database.
  expect(await take({ isReopened: true })).toEqual([1, 1, '王姐', false])
  const sale = { id: 's', billNo: 'SO-1', unpaidAmount: 0, discountAmount: 0, lostAmount: 0 }
  // With a sale behind it only the return side takes removed goods; the goods going out must be on
  // sale, so that list stays empty.
  expect(await take({ originalOrder: sale })).toEqual([1, 0, undefined, false])
  const [back = lineOf()] = getCartSceneItems(RETURN_SCENE)
  const other = lineOf({ scene: OUT_SCENE, productBusinessId: SHIRT })
  // She has paid more since, and less for a blue one, which may come back with it.
  const bySku = new Map([
    [RED, 60],
    [BLUE, 40],
  ])
  const lookup = { bySku, byProduct: new Map([[SHIRT, 60]]) }
  // Without quotes both cells stand at 50. With them red keeps its 50 against a quote of 60, while
  // blue takes the lower 40.
  for (const [quotes, ofBlue] of [
    [{ status: 'none' }, 50],
    [{ status: 'ready', lookup }, 40],
  ] as const) {
    applyCartLineQuoteResolution(back, quotes)
    expect(allCells(back.skuState).map(resolveActivePrice)).toEqual([50, ofBlue])
  }
  useCartStore.getState().setLineDealPrice(RETURN_SCENE, back.id, 10)
  applyCartLineQuoteResolution(other, { status: 'ready', lookup })
  // The line going out gets the 50 of the sale, neither the quoted 60 nor the 10 the clerk has
  // just set on the returned line.
  expect(other.linePricing).toEqual({ history: 50 })
  useCartStore.getState().finishScenes(RETURN_SCENE, OUT_SCENE)
  // A plain copy has neither isReopened nor a sale, so nothing that was removed gets through on
  // either side.
  expect(await take({})).toEqual([0, 0, undefined, false])
})

import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { createPartnerQuoteRepository } from '../../queries/partners/tradeFacts'
import { mobileContainer } from '../../services/container'
import { cellsOf, lineOf, skusOf } from '../testLines'
import { applyCartLineQuoteResolution, loadCartLinePartnerQuotes } from './lineQuotes'

const SHOP = { tenantId: 't', shopId: 's' }
const BLACK_L = '黑/L'
const SCENES = ['sales', 'purchase', 'salesExchangeOut', 'salesExchangeReturn'] as const

/** Li bought with 10 % off. */
async function openShopWhereBought(bought: readonly string[]) {
  const database = await openTestDatabase()
  const live = { tenant_id: 't', shop_id: 's', is_latest: true, bill_no: 'NO-1' }
  const order = { ...live, total_amount: 100, discount_amount: 10 }
  const linesAt = (prices: Readonly<Record<string, number>>) =>
    bought.map((sku, index) => ({
      ...live,
      product_business_id: 'shirt',
      sku_business_id: sku,
      unit_price: prices[sku] ?? 0,
      sort_order: index,
    }))
  await storeRows(database, {
    sales_orders: [{ ...order, customer_id: 'li' }],
    sales_order_details: linesAt({ [BLACK_L]: 90, '红/L': 80, '黑/XL': 99 }),
    purchase_orders: [{ ...order, supplier_id: 'li' }],
    product_sku_suppliers: [
      { ...live, sku_business_id: '黑/XL', supplier_id: 'li', supplier_price: 42 },
    ],
    purchase_order_details: linesAt({ [BLACK_L]: 40, '红/L': 38, '黑/XL': 45 }),
  })
  mobileContainer.register('DATABASE', () => database)
  mobileContainer.register('PARTNER_QUOTE_REPOSITORY', () => createPartnerQuoteRepository(database))
}

it.each([
  // What black L then costs sold, bought, in exchange, and brought back. Null: what the catalogue says.
  [100, [], [null, 42, null, null]],
  [100, ['红/L'], [80, 38, 80, 72]],
  [100, ['黑/XL', BLACK_L], [99, 40, 99, 81]],
  [110, [BLACK_L, '黑/XL'], [90, 40, 90, 81]],
  [110, ['红/L', '黑/XL'], [80, 38, 80, 72]],
  [110, ['黑/XL'], [null, null, null, null]],
] as const)(
  'L at 100 costs what its like did in the last deal: XL at %s, bought %j',
  async (retailOfXl, bought, offered) => {
    await openShopWhereBought(bought)
    const skus = skusOf({
      [BLACK_L]: { retailPrice: 100 },
      '红/L': { retailPrice: 100 },
      '黑/XL': { retailPrice: retailOfXl },
    })
    const shirts = { productBusinessId: 'shirt', specMode: 'multi', skus } as const
    const prices = SCENES.map(async (scene) => {
      const item = lineOf({ ...shirts, scene, skuState: matrixOf({ [BLACK_L]: 1 }) })
      const quotes = await loadCartLinePartnerQuotes({ ...SHOP, scene, partnerId: 'li', item })
      applyCartLineQuoteResolution(item, quotes)
      return cellsOf(item.skuState, 'history')[BLACK_L] ?? null
    })
    expect(await Promise.all(prices)).toEqual(offered)
  },
)

it('a bag of a sale comes back for what was paid there, whatever others have cost since', () => {
  const paid = { history: 50 }
  const bag = lineOf({ scene: 'salesExchangeReturn', isOfSale: true, linePricing: paid })
  const byProduct = new Map([[bag.productBusinessId, 60]])
  applyCartLineQuoteResolution(bag, { status: 'ready', lookup: { bySku: new Map(), byProduct } })
  expect(bag.linePricing).toEqual(paid)
})

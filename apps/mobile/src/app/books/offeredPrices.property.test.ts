/** Whatever a customer has bought and exchanged, carts offer the prices that somebody reckons by hand. */

import { allCells, generateId, resolveActivePrice } from '@corvane/shared/catalog'
import fc from 'fast-check'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestShop, SHOP } from '../../bookkeeping/testShop'
import {
  applyCartLineQuoteResolution,
  loadCartLinePartnerQuotes,
} from '../../cart/quotes/lineQuotes'
import type { CartScene } from '../../cart/scenes'
import { cartActionsOf } from '../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../database/instance'
import { recordsOf } from '../../database/models'
import { storeRows } from '../../database/testDatabase'
import { loadPrefillItemsToCart } from '../../documents/entry/prefill/load'
import { createPartnerQuoteRepository } from '../../queries/partners/tradeFacts'
import { mobileContainer } from '../../services/container'
import { openServices } from './documentDeeds'

const SIZES = ['S', 'M', 'L', 'XL'] as const
type Size = (typeof SIZES)[number]
/** Of a piece of each; 0 is a gift. */
type Prices = Readonly<Partial<Record<Size, number>>>

/**
 * One document of the customer: a sale, or an exchange if something came back. The list of deals
 * runs from the oldest to the newest.
 */
interface Deal {
  readonly goods: Prices
  /** Came back for the goods, which makes this an exchange. */
  readonly back: Size | null
  /** Half of the whole sale was taken off. */
  readonly isHalved: boolean
  readonly isVoided: boolean
}

const size = fc.constantFrom(...SIZES)
/**
 * 60 has three chances of four, so that sizes often sell at the same price, and now and then all
 * of them do. 80 makes a size stand apart.
 */
const retail = fc.constantFrom(60, 60, 60, 80)
/**
 * One to three of the four sizes are sold, so at least one has to find its price elsewhere.
 */
const deal = fc.record<Deal>({
  goods: fc.dictionary(size, fc.constantFrom(0, 30, 40, 50), { minKeys: 1, maxKeys: 3 }),
  back: fc.option(size),
  isHalved: fc.boolean(),
  isVoided: fc.boolean(),
})

/**
 * What was typed counts, else the last price, else the catalogue's. The last one is the size's own, or the newest of
 * those that sell at the same; where all do, it is the newest. Of one document the dearest counts.
 */
function reckon(catalogue: Required<Prices>, deals: readonly Deal[], back: Size) {
  // The sizes with the same catalogue price, the named one among them. With S, M and XL at 60 and
  // L at 80, S has M and XL for company and L has only itself.
  const alike = (name: Size) => SIZES.filter((other) => catalogue[other] === catalogue[name])
  // The newest document that knows any of the sizes decides, by its dearest: M at 40 and XL at 50
  // give 50. Documents that know none drop out. If none is left the result is undefined, and the
  // caller goes on to its next source.
  const last = (documents: readonly Prices[], sizes: readonly Size[]) =>
    documents.flatMap((prices) => {
      // Only a missing price is dropped here. A 0 stays, so gifts count unless withoutGifts has
      // removed them before.
      const known = sizes.flatMap((name) => prices[name] ?? [])
      return known.length > 0 ? Math.max(...known) : []
    })[0]
  // filter makes a new array, so reverse leaves the order of deals alone, which is read again
  // below.
  const newestFirst = deals.filter(({ isVoided }) => !isVoided).reverse()

  // A gift sets no price, and neither do goods that were taken for others of their style.
  const agreed = newestFirst.map((each) => (each.back ? {} : withoutGifts(each.goods)))
  // Where all four sizes sell at the same, this is empty and finds nothing, so the newest price of
  // any size wins. Otherwise the size's own last price goes before that of its like.
  const ownPrice = (name: Size) => (alike(name).length < SIZES.length ? [name] : [])
  const sold = (name: Size) =>
    last(agreed, ownPrice(name)) ?? last(agreed, alike(name)) ?? catalogue[name]

  // What a piece really cost. Half off the sale turns 40 into 20, and a gift stays at 0. An
  // exchange is left as it is, because trade gives it no discount.
  const paid = newestFirst.map(({ goods, isHalved, ...each }) =>
    isHalved && !each.back ? pricesOf((name) => goods[name] && goods[name] / 2) : goods,
  )
  // Here the size's own price comes first even where all sell at the same, and a gift counts with
  // its 0: what cost nothing is worth nothing when it comes back.
  const paidFor = (name: Size) => last(paid, [name]) ?? last(paid, alike(name))
  // These are the prices that the test types once more, whether or not that last deal was voided.
  const typed = deals.at(-1)?.goods ?? {}
  // In an exchange, sizes that sell like the one coming back go out at what was paid for it; if
  // that is 0 or unknown, the || moves on to the usual price. For a rewritten sale a typed 0
  // stands for its own size, but it isn't lent to the others, for which gifts are left out.
  return {
    sold: pricesOf(sold),
    cameBack: pricesOf((name) => paidFor(name) ?? catalogue[name]),
    exchanged: pricesOf((name) => (alike(back).includes(name) && paidFor(back)) || sold(name)),
    rewritten: pricesOf(
      (name) => typed[name] ?? last([withoutGifts(typed)], alike(name)) ?? sold(name),
    ),
  }
}

/**
 * Each size keeps its key, with undefined where there is no price; last passes over those.
 */
function pricesOf(priceOf: (name: Size) => number | undefined): Prices {
  return Object.fromEntries(SIZES.map((name) => [name, priceOf(name)]))
}

function withoutGifts(prices: Prices): Prices {
  return pricesOf((name) => prices[name] || undefined)
}

/**
 * One database serves all the runs. They don't meet in it, because addStyle makes a new style and
 * a new customer for each.
 */
const database = await openTestShop()
const { sales, exchanges } = openServices(database)
const { tenantId, shopId } = SHOP
// All of this must be in place before the first offer: the lookup of quotes is handed no database,
// and the cart needs to know its shop.
beforeAll(() => {
  setDatabaseInstance(database)
  mobileContainer.register('DATABASE', () => database)
  mobileContainer.register('PARTNER_QUOTE_REPOSITORY', () => createPartnerQuoteRepository(database))
  useCartStore.getState().setShopContext(shopId, tenantId)
})
afterAll(() => setDatabaseInstance(undefined))

it('a price is the last one for goods that sell at the same', async () => {
  const catalogues = fc.record({ S: retail, M: retail, L: retail, XL: retail })
  const deals = fc.array(deal, { minLength: 1, maxLength: 5 })
  await fc.assert(
    fc.asyncProperty(catalogues, deals, size, async (catalogue, dealt, back) => {
      const style = await addStyle(catalogue)
      for (const [index, each] of dealt.entries()) await trade(style, each, index)
      const typed = dealt.at(-1)?.goods ?? {}
      // A key names the size that a line is entered with, and its value the typed price, where
      // undefined means that none was typed. One size is enough: the line is expected to offer all
      // four.
      const offered = {
        sold: await offer(style, 'sales', { S: undefined }),
        cameBack: await offer(style, 'salesExchangeReturn', { [back]: undefined }),
        exchanged: await offer(style, 'salesExchangeOut', { S: undefined }),
        rewritten: await offer(style, 'sales', typed, { areTraded: true }),
      }
      expect(offered).toEqual(reckon(catalogue, dealt, back))
    }),
    { numRuns: 100 },
  )
}, 100_000)

type Style = Readonly<Record<Size | 'id', string>>

/** And a customer of the same id, who buys nothing else. */
async function addStyle(catalogue: Required<Prices>): Promise<Style> {
  // The first id serves the product and the customer, and each of the others a size and its SKU.
  const [id, S, M, L, XL] = [generateId(), generateId(), generateId(), generateId(), generateId()]
  const skus = { S, M, L, XL }
  const head = { tenant_id: tenantId, sequence: 1, event_type: 'created', is_latest: true }
  const [color] = await recordsOf(database, 'colors').query().fetch()
  await storeRows(database, {
    customers: [{ id, tenant_id: tenantId, name: id }],
    sizes: SIZES.map((name) => ({ id: skus[name], tenant_id: tenantId, name })),
    products: [{ ...head, business_id: id, code: id, status: 'active', spec_mode: 'multi' }],
    product_skus: SIZES.map((name) => ({
      ...head,
      business_id: skus[name],
      sku: `${id}__${name}`,
      product_business_id: id,
      color_id: color?.id ?? '',
      size_id: skus[name],
      retail_price: catalogue[name],
    })),
  })
  return { id, ...skus }
}

/**
 * The deal's index sets the day, so dates rise in the order of the list, as reckon assumes when it
 * reverses it. It also gives each bill of a style its own number.
 */
async function trade(style: Style, { goods, back, isHalved, isVoided }: Deal, day: number) {
  const document = {
    ...SHOP,
    billNo: `${style.id}-${day}`,
    billDate: new Date(Date.UTC(2026, 0, 1 + day)),
    customerId: style.id,
    paidAmount: 0,
  }
  if (back) {
    // 20 is the price and not a count, as enter takes one piece of each size. reckon doesn't look
    // at it: what is credited for a return sets no price for later.
    const returnItems = await enter(style, 'salesExchangeReturn', { [back]: 20 })
    const exchangeItems = await enter(style, 'salesExchangeOut', goods)
    await exchanges.create({ ...document, returnItems, exchangeItems })
  } else {
    // With one piece of each size the prices add up to the whole sale. Half of that as discount
    // makes each piece cost half, which is how reckon has it.
    const total = Object.values(goods).reduce((sum, price) => sum + price, 0)
    const items = await enter(style, 'sales', goods)
    await sales.create({ ...document, items, discountAmount: isHalved ? total / 2 : 0 })
  }
  // Voided before the next deal is entered, so later documents already find it cancelled.
  if (isVoided) await (back ? exchanges : sales).cancel(document)
}

/**
 * Unlike in Prices, a size may be there with undefined: it is on the line, but nobody typed a
 * price.
 */
type Typed = Readonly<Partial<Record<Size, number | undefined>>>

async function enter(style: Style, scene: CartScene, goods: Typed, options = {}) {
  // Asks for the key and not the value, since a gift at 0 and a size without a typed price must
  // both get in.
  const items = SIZES.filter((name) => name in goods).map((sizeName) => ({
    productBusinessId: style.id,
    productCode: style.id,
    skuBusinessId: style[sizeName],
    colorName: '红',
    sizeName,
    quantity: 1,
    unitPrice: goods[sizeName],
  }))
  const shop = { database, tenantId, shopId }
  // The collapse comes after the caller's options, so they can't turn it off: the sizes of the
  // style are to share a line, as its cells.
  await loadPrefillItemsToCart(items, cartActionsOf(scene), shop, {
    ...options,
    collapseMultiSkuByProduct: true,
  })
  return getCartSceneItems(scene)
}

/** What each size costs on a line of these goods. */
async function offer(style: Style, scene: CartScene, goods: Typed, options = {}) {
  // Cloned because the quotes are written into the line itself, and the items that enter returns
  // come from the store.
  const lines = structuredClone(await enter(style, scene, goods, options))
  for (const item of lines) {
    const customer = { scene, partnerId: style.id, tenantId, shopId }
    applyCartLineQuoteResolution(item, await loadCartLinePartnerQuotes({ ...customer, item }))
  }
  useCartStore.getState().takeLines(scene, lines)
  const cells = lines.flatMap(({ skuState }) => allCells(skuState))
  // Keyed by the name of the size, the shape in which reckon gives its prices.
  return Object.fromEntries(cells.map((cell) => [cell.sizeName, resolveActivePrice(cell)]))
}

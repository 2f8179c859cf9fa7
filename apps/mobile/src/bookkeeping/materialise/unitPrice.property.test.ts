/** Whatever somebody does with a line, the cart shows what the document will come to. */

import { allCells } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { lineAmountFromItem, safeAdd, unitPriceValue } from '@corvane/shared/money'
import fc from 'fast-check'
import { beforeAll, expect, it } from 'vitest'
import type { CartItem } from '../../cart/line'
import { recalcCartLinePricing } from '../../cart/pricing/cells'
import { createEmptyPurchaseProductDraft } from '../../cart/purchaseDraft/draft'
import { salesDraftLine } from '../../cart/salesDraft/testDrafts'
import { calculateCartStats } from '../../cart/stats'
import { lineOf, skusOf } from '../../cart/testLines'
import { createLineActions, type LineActions } from '../../cart/ui/line/lineActions'
import { useCartStore } from '../../cart/ui/stores/cartStore'
import { connectCarts } from '../../cart/ui/stores/connectCarts'
import { prepareCartItemsForSubmit } from '../../documents/entry/submit/cartChecks'
import { editOf } from '../../platform/testEdits'
import { analyzeSkuMaterializationRequirement } from './requirement'
import { resolveCartItemSubmitUnitPrice, resolveMaterializedLineUnitPrice } from './unitPrice'

/**
 * The quantity has to equal the 2 + 1 pieces of the matrix, or the line would be refused from the
 * start. 白/L is given no retail price here, so the two cells don't get their prices in the same
 * way.
 */
const COLOURED = {
  specMode: 'multi',
  skuState: matrixOf({ '黑/M': 2, '白/L': 1 }),
  quantity: 3,
  retailPrice: 77,
  skus: skusOf({ '黑/M': { retailPrice: 99, costPrice: 40 }, '白/L': { costPrice: 41.5 } }),
} as const
const PRODUCT = { productBusinessId: 'product', productCode: 'K1' }

/**
 * The keys are the names of the tests, and each line goes through its own series of edits.
 */
const LINES: Readonly<Record<string, CartItem>> = {
  'goods without colours': lineOf({ retailPrice: 60.55, skus: skusOf({ '/': {} }), packRatio: 7 }),
  'goods with colours': lineOf({ ...COLOURED, packRatio: 6 }),
  'goods with colours that are bought': lineOf({ ...COLOURED, scene: 'purchase' }),
  'a new product that is sold': salesDraftLine({}),
  'a new product with colours that is sold': salesDraftLine({ sold: { '黑/M': 2, '白/L': 1 } }),
  'a new product without a price that is sold': salesDraftLine({
    sold: { '黑/M': 2, '白/L': 1 },
    catalog: { spuRetailPrice: null },
  }),
  'a new product that is bought': lineOf({
    scene: 'purchase',
    isNewProductDraft: true,
    purchaseNewProductDraft: createEmptyPurchaseProductDraft({ ...PRODUCT, spuCostPrice: 33.3 }),
  }),
}

const edit = editOf<[LineActions, CartItem]>()

/**
 * From 0 to 9, so cells and whole lines can be emptied as well.
 */
const pieces = fc.nat(9)
/**
 * 0 is among them because it is a price and not the lack of one. 100 doesn't divide evenly by the
 * pack ratios 6 and 7 above, which brings rounding into play.
 */
const price = fc.constantFrom(0, 0.01, 9.9, 33.33, 100)
/**
 * 绿 here and S below aren't in COLOURED, so edits also reach colours and sizes that the line
 * didn't start with.
 */
const color = fc.constantFrom('黑', '白', '绿')
const size = fc.constantFrom('M', 'L', 'S')

/**
 * Each edit carries its drawn arguments and is run against the line as the edits before it left
 * it. The price of the line can also be null, which fc.option adds to the amounts.
 */
const anyEdit = fc.oneof(
  edit('quantity', (actions, _line, quantity) => actions.setQuantity(quantity), pieces),
  edit(
    'cell',
    (actions, _line, ...cell) => actions.updateSkuQuantity(...cell),
    color,
    size,
    pieces,
  ),
  edit('price', (actions, _line, value) => actions.updatePrice(value), fc.option(price)),
  edit(
    'price of a cell',
    (actions, line, at, value) => {
      // The place is looked up when the edit runs, since earlier edits may have added or removed
      // cells. Past the last cell the edit does nothing.
      const cell = allCells(line.skuState)[at]
      if (cell) actions.updateSkuUnitPrice([cell.key], value)
    },
    fc.nat(3),
    price,
  ),
  edit('colour', (actions, _line, id) => actions.addColor({ id, name: id }), color),
  edit('no colour', (actions, _line, id) => actions.deleteColor(id), color),
  edit(
    'packs',
    (actions, _line, isPackPrice) => actions.setPackPriceMode(isPackPrice),
    fc.boolean(),
  ),
  edit(
    'mode',
    (actions, _line, mode) => actions.setSpecMode(mode),
    fc.constantFrom('single' as const, 'multi' as const),
  ),
)

beforeAll(connectCarts)

it.each(Object.entries(LINES))('%s', (_kind, kept) => {
  fc.assert(
    fc.property(fc.array(anyEdit, { maxLength: 10 }), (edits) => {
      const { id: itemId, scene } = kept
      // The property runs many times with the same kept line, and recalcCartLinePricing is called
      // for what it does to its argument. The copy keeps its top-level changes out of the next
      // run.
      const start = { ...kept }
      recalcCartLinePricing(start)
      useCartStore.getState().takeLines(scene, [start])
      // Read anew at each call, because an edit may replace the line in the store. The starting
      // line stands in when the store has none under this id.
      const getLine = () => useCartStore.getState().carts[scene].byId[itemId] ?? start
      const actions = createLineActions({ scene, itemId, getLine, defaultExpanded: false })
      // Compared after every edit and not just at the end, so a difference shows at the edit that
      // caused it and can't be evened out by a later one.
      for (const { told, run } of edits) {
        run(actions, getLine())
        const written = amountOfDocument(getLine())
        // A line may pass through states that can't be submitted, such as a colour without pieces.
        // Those are skipped, and later edits may make the line fit to be written again.
        if (written === undefined) continue
        // The edit's own label is on both sides: it can't fail, but it shows in the output which
        // edit came last.
        expect([told, calculateCartStats([getLine()], scene).totalAmount]).toEqual([told, written])
      }
    }),
  )
})

/** Nothing for a line that would be refused. */
function amountOfDocument(line: CartItem): number | undefined {
  const { scene } = line
  // The amount is worked out from the prepared item, not from the line in the cart, because the
  // document is written from what this step returns.
  const prepared = prepareCartItemsForSubmit([line], scene)
  const [item] = prepared.ok ? prepared.items : []
  if (!item) return undefined
  const options = { scene, allowsZeroQuantityBreakdown: false }
  const decision = analyzeSkuMaterializationRequirement(item, options)
  if (decision.kind !== 'valid') return undefined
  const { requirement } = decision
  // Both breakdown forms have entries and are priced cell by cell. The other two have one row with
  // the whole quantity.
  const rows =
    'entries' in requirement
      ? requirement.entries.map(({ colorName, sizeName, quantity }) => ({
          quantity,
          price: resolveMaterializedLineUnitPrice(item, colorName, sizeName, scene),
        }))
      : [{ quantity: item.quantity, price: resolveCartItemSubmitUnitPrice(item, scene) }]
  // 2 pieces at 9.9 and 1 at 33.33 give 19.8 and 33.33, together 53.13. A price of 0 gives an
  // amount of 0, while a missing price gives undefined.
  const amounts = rows.map(({ quantity, price: found }) => {
    const unitPrice = unitPriceValue(found)
    return unitPrice === undefined ? undefined : lineAmountFromItem({ quantity, unitPrice })
  })
  // One row without a price leaves the whole line without an amount. After that check the fallback
  // to 0 never applies; it only satisfies the type.
  return amounts.includes(undefined) ? undefined : safeAdd(...amounts.map((amount) => amount ?? 0))
}

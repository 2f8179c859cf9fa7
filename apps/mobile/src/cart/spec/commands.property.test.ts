/** Whatever somebody does with a line, it can be submitted, completed or closed afterwards. */

import { calculateSkuStateQuantity } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import fc from 'fast-check'
import { expect, it } from 'vitest'
import type { CartItem } from '../line'
import { createEmptyPurchaseProductDraft } from '../purchaseDraft/draft'
import { lineOf, skusOf } from '../testLines'
import {
  applyProductLineSpecCommandToCartItem,
  type ProductLineSpecCommand,
  setProductLineRegistrationExpanded,
} from './commands'
import { validateCartItemSpecState } from './dealState'
import { setCartLineQuantity } from './lineQuantity'
import {
  applyAddColor,
  applyAddSize,
  applyDeleteColor,
  applyDeleteSize,
  applySetItemSpecMode,
  applySetRefinementExpanded,
  applyUpdateColorName,
  applyUpdateColorTotal,
  applyUpdateSizeName,
  applyUpdateSkuQuantity,
} from './matrixEdits'
import { applyProductLineMatrixAdditionToCartItem } from './plannedMatrix'
import { resolveCartLineQuantityState } from './quantityState'

const SKUS = skusOf({ '黑/M': { retailPrice: 99 }, '白/L': { retailPrice: 89 } })
const CATALOG_DRAFT = {
  spuCostPrice: null,
  spuRetailPrice: 99,
  retailManuallyEdited: false,
  singleOpeningQuantity: 3,
  pricing: null,
  pricingStash: null,
}

/**
 * Each entry holds just the fields in which its line differs from what `lineOf` builds. Where a
 * matrix is the source, the quantity has to agree with it from the start, as in 2 + 1 = 3 for 黑/M
 * and 白/L.
 */
const LINES: Readonly<Record<string, Partial<CartItem>>> = {
  'goods without colours': { quantity: 5, linePricing: { entered: 60 } },
  'goods without colours that are bought': { scene: 'purchase', quantity: 5 },
  'goods with colours': {
    specMode: 'multi',
    skuState: matrixOf({ '黑/M': 2, '白/L': 1 }, { lockedColorIds: ['黑'] }),
    quantity: 3,
    skus: SKUS,
  },
  'goods with colours that are counted': {
    scene: 'inventoryCheck',
    specMode: 'multi',
    skuState: matrixOf({ '黑/M': 0 }),
    quantity: 0,
  },
  'a tag sale': {
    skuState: matrixOf({ '黑/M': 1 }, { policy: 'optional' }),
    customFields: { inventorySale: true },
  },
  'a new product that is sold': {
    isNewProductDraft: true,
    salesNewProductDraft: {
      productBusinessId: 'product',
      productCode: 'K1',
      catalogDraft: CATALOG_DRAFT,
    },
  },
  'a new product that is bought': {
    scene: 'purchase',
    isNewProductDraft: true,
    purchaseNewProductDraft: createEmptyPurchaseProductDraft({
      productBusinessId: 'product',
      productCode: 'K1',
    }),
  },
}

/**
 * The pool is small and shared by both axes, so that random edits often meet a colour or size that
 * exists, repeat one, or name one that the line lacks. "M" can thus turn up as a colour, too.
 */
const name = fc.constantFrom('黑', '白', '绿', '不分色', 'M', 'L', '不分码')
const value = name.map((text) => ({ id: text, name: text }))
/**
 * Negative numbers are included on purpose of range: an edit has to refuse or absorb them without
 * leaving an unsound line.
 */
const pieces = fc.integer({ min: -2, max: 9 })
const axis = fc.constantFrom('axis1' as const, 'axis2' as const)
const cell = fc.record({ axis1Value: name, axis2Value: name, quantity: pieces })

/**
 * Both names of a rename come from the same pool, so renaming to itself and to a name already
 * taken are covered.
 */
const axisChange = fc.oneof(
  fc.record({ op: fc.constant('add' as const), axis, value }),
  fc.record({ op: fc.constant('remove' as const), axis, valueName: name }),
  fc.record({ op: fc.constant('rename' as const), axis, from: name, to: name }),
)
const quantityPlan = fc.oneof(
  fc.record({ kind: fc.constantFrom('set_single' as const, 'set_all' as const), quantity: pieces }),
  fc.record({
    kind: fc.constantFrom('patch_cells' as const, 'replace_cells' as const),
    cells: fc.array(cell, { maxLength: 2 }),
  }),
)
/**
 * No key is required, so a command may lack any of its parts or be empty altogether.
 */
const specCommand: fc.Arbitrary<ProductLineSpecCommand> = fc.record(
  {
    targetMode: fc.constantFrom('single' as const, 'multi' as const),
    axisChanges: fc.array(axisChange, { maxLength: 2 }),
    quantityPlan,
  },
  { requiredKeys: [] },
)

interface Edit {
  readonly told: string
  readonly run: (line: CartItem) => unknown
}

/**
 * Pairs a command with random values for its parameters after the line. The name and the values
 * are kept as text, so that a failure tells which edit caused it.
 */
const edit = <Values extends unknown[]>(
  command: (line: CartItem, ...values: Values) => unknown,
  ...values: { [Index in keyof Values]: fc.Arbitrary<Values[Index]> }
): fc.Arbitrary<Edit> =>
  fc.tuple<Values>(...values).map((given) => ({
    told: `${command.name} ${JSON.stringify(given)}`,
    run: (line) => command(line, ...given),
  }))

/**
 * Builds a plan of a single cell whose total repeats the cell's quantity, because a plan with
 * another total is refused. The policy follows the line's spec mode, as cells are optional for
 * goods that the catalogue doesn't split.
 */
function addPlanned(line: CartItem, colorId: string, sizeId: string, quantity: number): boolean {
  const policy = line.specMode === 'single' ? 'optional' : 'required'
  return applyProductLineMatrixAdditionToCartItem(line, {
    quantityMode: 'increment',
    totalQuantity: quantity,
    skuState: matrixOf({ [`${colorId}/${sizeId}`]: quantity }, { policy }),
    explicitPriceKeys: [],
  })
}

const anyEdit = fc.oneof(
  edit(applyProductLineSpecCommandToCartItem, specCommand),
  edit(setProductLineRegistrationExpanded, fc.boolean()),
  edit(addPlanned, name, name, pieces),
  edit(setCartLineQuantity, fc.nat(9)),
  edit(applyAddColor, value),
  edit(applyAddSize, value),
  edit(applyDeleteColor, name),
  edit(applyDeleteSize, name),
  edit(applyUpdateColorName, name, name),
  edit(applyUpdateSizeName, name, name),
  edit(applyUpdateSkuQuantity, name, name, pieces),
  edit(applyUpdateColorTotal, name, pieces),
  edit(applySetRefinementExpanded, fc.boolean()),
  edit(applySetItemSpecMode, fc.constantFrom('single' as const, 'multi' as const)),
)

it.each(Object.entries(LINES))('any edits leave %s sound', (_kind, fields) => {
  fc.assert(
    fc.property(fc.array(anyEdit, { maxLength: 12 }), (edits) => {
      // The line is built anew for each sequence, and the edits change it in place one after
      // another, so each edit starts from what the previous ones left.
      const line = lineOf(fields)
      for (const { told, run } of edits) {
        // A deep copy is needed: with a shallow one, a change inside the matrix or a draft would
        // show in both and go unnoticed.
        const before = structuredClone(line)
        const answer = run(line)
        // The commands refuse in two ways, with a plain false or with a result that holds
        // `"ok":false`. Searching the text finds the latter at any depth. Other answers, such as
        // undefined, count as not refused.
        const refused =
          answer === false ||
          (typeof answer === 'object' && JSON.stringify(answer).includes('"ok":false'))
        if (refused) expect(line, told).toEqual(before)
        // Soundness is checked after each edit and not just at the end, so a later edit can't hide
        // a broken state in between. The text stands in both arrays to appear in the failure
        // message.
        expect([told, validateCartItemSpecState(line)]).toEqual([told, { ok: true }])
        const { quantitySource } = resolveCartLineQuantityState(line)
        const counted = line.skuState ? calculateSkuStateQuantity(line.skuState) : 0
        // The sum of the cells binds the line's quantity only while the matrix is its source. A
        // line counted as a whole has a quantity of its own.
        if (quantitySource === 'matrix') expect([told, line.quantity]).toEqual([told, counted])
      }
    }),
  )
})

/*
 * Runs the real screen definitions and context schemas against tables of cases, without mocks. The
 * first group hands a tool's arguments to the check of one screen and expects a refusal code, or
 * `undefined` when the screen takes them. The second group parses page contexts and looks at what
 * their schemas let through. No case changes shared data, so their order doesn't matter.
 */
import { describe, expect, it } from 'vitest'
import { SCREEN_AGENT_CONTEXT_SCHEMAS } from './contexts'
import type { ScreenAgentScreenId } from './protocol'
import {
  isScreenAgentScreenId,
  SCREEN_AGENT_DEFINITIONS,
  validateScreenAgentToolForDefinition,
} from './screens'

/**
 * Used both as `quantityPlan` and as `openingStockPlan`, so the key alone decides the answer.
 */
const quantityPlan = { kind: 'set_all', quantity: 3 }

/**
 * The first role is open on sales, so the answer hangs on the second: this shows that the check
 * reads past the first entry.
 */
function pricing(role: string) {
  return { lineRef: 'a', pricingPlan: [{ role: 'archiveRetail' }, { role }] }
}

describe('what a screen lets the agent do', () => {
  // Some rows also fix the order of checks: salesDraft with a `quantityPlan` and no `lineRef`
  // breaks the draft rules too, yet answers with the capability code.
  it.each<[ScreenAgentScreenId, string, Record<string, unknown>, string | undefined]>([
    ['inventoryCheck', 'addExistingProduct', { unitPrice: 5 }, 'price_role_unavailable'],
    [
      'inventoryTransfer',
      'addExistingProduct',
      { matrixQuantities: [{ unitPrice: 5 }] },
      'price_role_unavailable',
    ],
    ['inventoryCheck', 'addExistingProduct', { productCode: '2001' }, undefined],
    ['purchaseReturn', 'addExistingProduct', { unitPrice: 5 }, undefined],
    ['purchaseOcr', 'configureProductLine', {}, 'spec_editing_unavailable'],
    ['salesDraft', 'configureProductLine', { quantityPlan }, 'transaction_quantity_unavailable'],
    [
      'salesDraft',
      'configureProductLine',
      { lineRef: 'draft', openingStockPlan: quantityPlan },
      undefined,
    ],
    [
      'salesDraft',
      'configureProductLine',
      { lineRef: 'a', openingStockPlan: quantityPlan },
      'draft_requires_lineRef_draft',
    ],
    [
      'purchaseDraft',
      'configureProductLine',
      { openingStockPlan: quantityPlan },
      'opening_stock_unavailable',
    ],
    ['sales', 'configureProductLine', { productFields: {} }, 'product_fields_unavailable'],
    ['sales', 'configureProductLine', pricing('purchaseCost'), 'price_role_unavailable'],
    ['sales', 'configureProductLine', pricing('saleDeal'), undefined],
  ])('%s answers %s %j with %s', (screenId, toolName, args, reason) => {
    const definition = SCREEN_AGENT_DEFINITIONS[screenId]
    expect(validateScreenAgentToolForDefinition(definition, toolName, args)).toBe(reason)
  })

  // Every plain object inherits 'toString', so a lookup with `in` would take it for a screen.
  it('no inherited name is a screen', () => {
    expect(['sales', 'toString', 1].map(isScreenAgentScreenId)).toEqual([true, false, false])
  })
})

describe('what a screen tells about itself', () => {
  // Valid as it stands, with both viewing rights off; the cases below change one thing at a time.
  const transfer = {
    activeCollectionRef: 'inventoryTransfer',
    currentShopId: 's1',
    sourceShopId: 's1',
    sourceShopName: '总店',
    targetShopId: null,
    targetShopName: null,
    canEdit: true,
    canViewPrice: false,
    canViewInventory: false,
  }

  it('stock is never sent for a user who may not see it', () => {
    const schema = SCREEN_AGENT_CONTEXT_SCHEMAS.inventoryTransfer
    expect(schema.safeParse(transfer).success).toBe(true)
    expect(schema.safeParse({ ...transfer, canViewInventory: true, inventory: [] }).success).toBe(
      true,
    )
    // The same empty list passes with the right granted, so the missing right is what causes this
    // issue.
    expect(schema.safeParse({ ...transfer, inventory: [] }).error?.issues).toMatchObject([
      { path: ['inventory'], message: 'inventory_permission_required' },
    ])
  })

  // Blanks alone don't make an axis name, and 13 characters are too many.
  it.each([
    [{ remark: '' }],
    [{ specAxes: { axis1: '颜色', axis2: ' ' } }],
    [{ specAxes: { axis1: '颜色', axis2: '尺'.repeat(13) } }],
  ])('%j is refused', (context) => {
    expect(SCREEN_AGENT_CONTEXT_SCHEMAS.sales.safeParse(context).success).toBe(false)
  })
})

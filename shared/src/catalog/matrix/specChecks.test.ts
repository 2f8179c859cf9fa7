/*
 * Runs both checks of a line over small tables of cases. The first table covers the agreement of
 * mode, SKU state and quantity; the second covers what submission demands on top, such as a
 * matching sales draft and a matrix with both axes. Each result is reduced to one string, so a row
 * also fixes which problem is reported first.
 */
import { describe, expect, it } from 'vitest'
import { createSingleSkuState } from './skuState'
import {
  type ProductDraftSpec,
  validateProductDraftSpecReadiness,
  validateProjectedProductDraftSpec,
} from './specChecks'
import { matrixOf } from './testMatrix'

const single = createSingleSkuState('sku')
const required = matrixOf({ '黑/M': 4 })
/**
 * Has a cell but no pieces, so its total of 0 is not held against the line's quantity of 5.
 */
const optional = matrixOf({ '黑/M': 0 }, { policy: 'optional' })

/** "ok", or the code of the first problem with the cell it names. */
function verdict(check: typeof validateProjectedProductDraftSpec, line: ProductDraftSpec): string {
  const result = check(line)
  return result.ok ? 'ok' : [result.code, result.detail].filter(Boolean).join(' ')
}

describe('mode, SKU state and quantity of a line agree', () => {
  // A bad cell is reported with its key, a wrong total without one. The row with -1 stops at the
  // cell's quantity, before any totals are compared.
  it.each([
    { specMode: 'single', skuState: single, quantity: 5, result: 'ok' },
    { specMode: 'single', skuState: optional, quantity: 5, result: 'ok' },
    { specMode: 'multi', skuState: required, quantity: 4, result: 'ok' },
    { specMode: 'multi', skuState: required, quantity: 5, result: 'matrix_quantity_mismatch' },
    { specMode: 'single', skuState: single, quantity: 1.5, result: 'invalid_quantity' },
    { specMode: 'single', skuState: required, quantity: 4, result: 'spec_mode_sku_state_mismatch' },
    { specMode: 'multi', skuState: single, quantity: 4, result: 'spec_mode_sku_state_mismatch' },
    { specMode: 'other', skuState: single, quantity: 4, result: 'spec_mode_sku_state_mismatch' },
    {
      specMode: 'multi',
      skuState: matrixOf({ '黑/M': -1 }),
      quantity: 4,
      result: 'invalid_quantity 黑__M',
    },
    {
      specMode: 'multi',
      skuState: matrixOf({ '黑/M': 4 }, { sizes: [] }),
      quantity: 4,
      result: 'matrix_catalog_reference_missing 黑__M',
    },
  ])('$specMode with $quantity pieces: $result', ({ result, ...line }) => {
    expect(verdict(validateProjectedProductDraftSpec, line)).toBe(result)
  })
})

describe('a line is ready to be submitted', () => {
  const salesDraft = { productBusinessId: 'p1', productCode: 'P1' }
  // Passes as it stands; every row below spreads its changes over it, so a failure comes from
  // those fields alone.
  const line = { ...salesDraft, salesDraft, specMode: 'single', skuState: single, quantity: 5 }
  const empty = matrixOf({})

  // The optional matrix is refused in single mode only while a sales draft is present. The last
  // row sets the quantity to 0 so that the totals agree and the missing axes are what is found.
  it.each([
    { changes: {}, result: 'ok' },
    { changes: { quantity: -1 }, result: 'invalid_quantity' },
    { changes: { productCode: 'P2' }, result: 'draft_cart_mismatch' },
    { changes: { skuState: optional }, result: 'spec_mode_sku_state_mismatch' },
    { changes: { skuState: optional, salesDraft: undefined }, result: 'ok' },
    { changes: { specMode: 'multi', skuState: empty, quantity: 0 }, result: 'matrix_required' },
  ])('with $changes: $result', ({ changes, result }) => {
    expect(verdict(validateProductDraftSpecReadiness, { ...line, ...changes })).toBe(result)
  })
})

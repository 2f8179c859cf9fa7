/*
 * Checks how a spoken quantity becomes a number of pieces. Each row runs twice, once as a single
 * quantity and once as a cell of a colour, and both plans must give the same number or the same
 * error.
 */
import { describe, expect, it } from 'vitest'
import { productLineQuantityPlanToBase } from './baseQuantities'
import type { ProductLineUnit } from './productLineValues'

describe('spoken quantities in pieces', () => {
  // After the unit come the quantity, the display ratio, the pack ratio and the result. Without a
  // unit, 3 at display ratio 12 make 36, while a ratio of 1.5 is ignored and leaves 3. 2 ** 52
  // packs of 2 make 2 ** 53, just beyond the largest safe integer.
  it.each<[string, ProductLineUnit | undefined, number, number | null, number | null, unknown]>([
    ['packs', 'pack', 2, null, 6, 12],
    ['packs of a product without packs', 'pack', 2, null, 1, 'pack_ratio_missing'],
    ['pieces of a line shown in packs', 'piece', 2, 6, 6, 2],
    ['the unit on the screen', undefined, 3, 12, 12, 36],
    ['pieces on the screen', 'screen', 3, null, 12, 3],
    ['a display ratio that is none', undefined, 3, 1.5, null, 3],
    ['half a pack', 'pack', 0.5, null, 2, 1],
    ['more than can be counted', 'pack', 2 ** 52, null, 2, 'invalid_base_quantity'],
    ['less than nothing', 'piece', -1, null, null, 'invalid_base_quantity'],
  ])('%s', (_, unit, quantity, displayRatio, packRatio, expected) => {
    const whole = productLineQuantityPlanToBase(
      { kind: 'set_single', quantity, unit },
      displayRatio,
      packRatio,
    )
    const cells = productLineQuantityPlanToBase(
      { kind: 'patch_cells', cells: [{ axis1Value: '红', quantity }], unit },
      displayRatio,
      packRatio,
    )
    // A string in the last column is an error code, a number the converted quantity.
    const isRefused = typeof expected === 'string'
    expect([whole, cells]).toStrictEqual(
      isRefused
        ? [
            { ok: false, error: expected },
            { ok: false, error: expected },
          ]
        : [
            { ok: true, plan: { kind: 'set_single', quantity: expected } },
            {
              ok: true,
              plan: { kind: 'patch_cells', cells: [{ axis1Value: '红', quantity: expected }] },
            },
          ],
    )
  })
})

/*
 * Checks which argument objects the schema for changing one product line accepts, which it
 * refuses, and with what message. The small builders wrap one price, price cell or quantity in an
 * otherwise valid line, so a refusal can come only from the part under test. The tables hold
 * accepted arguments, refusals with an exact message and refusals where any message will do. The
 * last case looks at the parsed output, because parsing also rewrites axis names and trims texts.
 */
import { describe, expect, it } from 'vitest'
import { configureProductLineParamsSchema } from './productLinePlans'

const line = { lineRef: 'a' }
const red = { axis1Value: '红' }
const add = { op: 'add', axis: 'axis1', valueName: '蓝' }

function firstReason(args: unknown): string | undefined {
  // safeParse never throws on bad arguments, so undefined means accepted. Only the first issue is
  // seen here.
  return configureProductLineParamsSchema.safeParse(args).error?.issues[0]?.message
}

function priced(price: unknown) {
  return { ...line, pricingPlan: [{ scope: 'all', role: 'saleDeal', price }] }
}

function pricedCell(cell: unknown) {
  return { ...line, pricingPlan: [{ scope: 'cells', role: 'saleDeal', cells: [cell] }] }
}

function counted(quantity: number) {
  return { ...line, quantityPlan: { kind: 'set_all', quantity } }
}

describe('what may change on a product line', () => {
  // 1e300 passes because a quantity has no upper bound and Number.isInteger holds for it. Zero
  // prices, a null ratio and an empty barcode count as real values, not as missing ones.
  it.each([
    [counted(0)],
    [counted(1e300)],
    [priced({ kind: 'set', value: 0 })],
    [priced({ kind: 'delta', value: -5 })],
    [priced({ kind: 'markup' })],
    [pricedCell({ ...red, value: 59 })],
    [{ targetIdentity: '2001', axisChanges: [add] }],
    [{ ...line, packPlan: { ratio: null } }],
    [{ ...line, productFields: { barcode: '' } }],
  ])('%j passes', (args) => {
    expect(firstReason(args)).toBeUndefined()
  })

  it.each([
    [priced({ kind: 'set', value: 1e11 }), 'invalid_price'],
    [pricedCell({ value: 59, price: { kind: 'markup' } }), 'price_cell_requires_axis_value'],
    [pricedCell(red), 'price_cell_requires_one_operation'],
    [
      pricedCell({ ...red, value: 59, price: { kind: 'markup' } }),
      'price_cell_requires_one_operation',
    ],
    [
      { ...line, quantityPlan: { kind: 'patch_cells', cells: [{ quantity: 3 }] } },
      'spec_cell_requires_axis_value',
    ],
    [{ ...line, packPlan: {} }, 'empty_pack_plan'],
    [{ ...line, productFields: {} }, 'empty_product_fields'],
    [line, 'configure_product_requires_change'],
    [{ axisChanges: [add] }, 'configure_product_target_requires_one_of_lineRef_targetIdentity'],
    [
      { ...line, targetIdentity: '2001', axisChanges: [add] },
      'configure_product_target_requires_one_of_lineRef_targetIdentity',
    ],
  ])('%j is refused: %s', (args, reason) => {
    expect(firstReason(args)).toBe(reason)
  })

  // ' axis1' fails although ' 规格2 ' below is accepted: trimming serves only the lookup of spoken
  // names, and a text not found there reaches the enum with its blanks.
  it.each([
    [counted(2.5)],
    [counted(1e-7)],
    [priced({ kind: 'set', value: -0.01 })],
    [priced({ kind: 'markup', value: 10 })],
    [{ ...line, packPlan: { ratio: 1 } }],
    [{ ...line, pricingPlan: [] }],
    [{ ...line, axisChanges: [{ ...add, axis: 'axis3' }] }],
    [{ ...line, axisChanges: [{ ...add, axis: ' axis1' }] }],
  ])('%j has a wrong field', (args) => {
    expect(firstReason(args)).toBeDefined()
  })

  it('the words of the screen name an axis, and texts lose their blanks', () => {
    const axisChanges = [{ op: 'add', axis: ' 规格2 ', valueName: ' 80cm ' }]
    expect(configureProductLineParamsSchema.parse({ ...line, axisChanges })).toEqual({
      ...line,
      axisChanges: [{ op: 'add', axis: 'axis2', valueName: '80cm' }],
    })
  })
})

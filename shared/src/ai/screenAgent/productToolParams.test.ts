/*
 * Sends arguments through the check by tool name, as the model's calls give them, and compares the
 * complete list of messages in order. An empty list stands for accepted arguments. The table
 * covers the rules that join several fields, the next case shows that they wait for the field
 * checks, and the last one holds the examples in the tool texts to the same check.
 */
import { describe, expect, it } from 'vitest'
import { parseScreenAgentInvokeParams } from './invokeParams'
import { SCREEN_AGENT_TOOL_NAMES } from './toolNames'
import { SCREEN_AGENT_TOOLS } from './tools'

function reasonsOf(toolName: string, args: unknown): readonly string[] {
  const result = parseScreenAgentInvokeParams(toolName, args)
  return result.ok ? [] : (result.diagnostic?.issues.map(({ message }) => message) ?? [])
}

const cell = { axis1Value: '红', quantity: 2 }
const all = { scope: 'all' }

describe('arguments that the model gives to a tool', () => {
  // A productCode of ' ' passes its field check, because addProduct doesn't trim it, but names
  // nothing. Only productCode_required appears, since the rules about specMode stay silent until a
  // product is named. 'a' and 'a ' are duplicates because line references are trimmed first.
  it.each([
    ['addExistingProduct', {}, ['product_identity_required']],
    [
      'addExistingProduct',
      { productCode: '2001', lineRef: 'a' },
      ['product_identity_line_ref_exclusive'],
    ],
    [
      'addExistingProduct',
      { collectionRef: 'inventoryCheck', productCode: '2001', matrixQuantities: [{}, cell] },
      ['inventory_check_requires_explicit_cell_quantity'],
    ],
    [
      'addExistingProduct',
      { productCode: '2001', quantity: 3, matrixQuantities: [cell] },
      ['matrix_forbids_top_quantity'],
    ],
    ['addProduct', { productCode: ' ', specMode: 'multi' }, ['productCode_required']],
    [
      'addProduct',
      { productCode: '2001', specMode: 'multi', quantity: 3 },
      ['multi_spec_forbids_top_level_quantity', 'multi_spec_requires_matrixQuantities'],
    ],
    [
      'addProduct',
      { productCode: '2001', matrixQuantities: [cell] },
      ['single_spec_forbids_matrixQuantities'],
    ],
    ['addProduct', { attach: 'line', lineRef: 'a', quantity: 2 }, []],
    ['addSalesProduct', { productCode: '2001', matrixQuantities: [cell] }, []],
    [
      'addSalesProduct',
      { productCode: '2001', specMode: 'multi' },
      ['multi_spec_requires_matrix_without_top_quantity'],
    ],
    [
      'addSalesProduct',
      { lineRef: 'a' },
      ['lineRef_requires_attach_line', 'product_identity_required'],
    ],
    [
      'changeSalePrices',
      { target: all, operation: 'set', value: -1 },
      ['price_cannot_be_negative'],
    ],
    ['changeSalePrices', { target: all, operation: 'delta', value: -1 }, []],
    ['removeLines', { lineRefs: ['a', 'a '] }, ['duplicate_lineRef']],
    ['resolveSalesCustomer', {}, ['customer_identity_required']],
    ['resolveSalesCustomer', { phone: '138' }, []],
  ])('%s %j is refused for %j', (toolName, args, reasons) => {
    expect(reasonsOf(toolName, args)).toEqual(reasons)
  })

  // lineRef without attach would also break lineRef_requires_attach_line, yet only the empty code
  // and the quantity of 1.5 are reported.
  it('a rule about several fields waits until each field is right by itself', () => {
    const args = { lineRef: 'a', productCode: '', quantity: 1.5 }
    expect(reasonsOf('addProduct', args)).toEqual([
      expect.stringContaining('Too small'),
      expect.stringContaining('whole number'),
    ])
  })

  it('every example that the model is shown passes the check of its tool', () => {
    // An example is found by its notation: an arrow, a JSON object on one line and a Chinese full
    // stop right after the closing brace. The lazy match runs on past inner braces until that full
    // stop, so nested objects are caught whole.
    const examples = SCREEN_AGENT_TOOL_NAMES.flatMap((toolName) => {
      const found = SCREEN_AGENT_TOOLS[toolName].behavior.matchAll(/→ (\{.+?\})。/g)
      return [...found].map(([, json = '']) => ({ toolName, args: JSON.parse(json) }))
    })
    // Without the count, a change of notation would leave the list empty and the loop would check
    // nothing. Adding or removing an example means changing this number.
    expect(examples).toHaveLength(8)
    for (const { toolName, args } of examples) expect(reasonsOf(toolName, args)).toEqual([])
  })
})

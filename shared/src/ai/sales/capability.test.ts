/*
 * Checks the sales screen through the functions that look a screen up by name. Parameters are
 * normalised by its schema, a name that is not registered gives an error, undefined or an empty
 * list, and the examples for the model are held against the tool's own input check.
 */
import { describe, expect, it } from 'vitest'
import {
  getAiScreenCapability,
  getAiScreenToolInputExamples,
  getAiWorkflowScreenCapability,
  normalizeAiScreenParams,
} from './capability'
import { isSalesResolveToolInput } from './resolveInput'

describe('opening the sales screen filled in', () => {
  it('takes a new product by its code, and a copied line only whole', () => {
    const pending = { initialItems: [{ pendingProductCode: 'T009' }], initialDiscount: '20' }
    expect(normalizeAiScreenParams('Sales', pending)).toMatchObject({
      valid: true,
      normalizedParams: { ...pending, initialDiscount: 20 },
    })
    // Lacks nothing but `productCode`, so exactly one error is expected.
    const copied = { productBusinessId: 'p1', skuBusinessId: 's1', quantity: 1, unitPrice: 59 }
    expect(normalizeAiScreenParams('Sales', { handoffItems: [copied] }).errors).toEqual([
      'Missing required param "handoffItems[0].productCode" for screen "Sales"',
    ])
  })

  it('knows no other screen', () => {
    expect(normalizeAiScreenParams('sales', {}).errors).toEqual([
      'Unknown AI screen capability: sales',
    ])
    expect(getAiScreenCapability('Purchase')).toBeUndefined()
    // 'Sales' names the screen; its workflow type is 'sales', so this lookup finds nothing.
    expect(getAiWorkflowScreenCapability('Sales')).toBeUndefined()
    expect(getAiScreenToolInputExamples('Purchase')).toEqual([])
  })

  it('shows the model only examples that the tool accepts', () => {
    const examples = getAiScreenToolInputExamples('Sales')
    // Guards the next line: an empty list would pass it without checking anything.
    expect(examples).toHaveLength(8)
    expect(examples.filter(({ input }) => !isSalesResolveToolInput(input))).toEqual([])
  })
})

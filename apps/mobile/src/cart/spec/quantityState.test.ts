/*
 * Lays a few fields over the line that lineOf makes, passes it to resolveCartLineQuantityState and
 * boils the state down to one string to compare. An integrity error comes first, then the quantity
 * source, which for a matrix carries the refinement status with it. The same string decides what
 * canSubmit must be. The last test turns to the lock flag and its removal.
 */
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { expect, it } from 'vitest'
import type { CartItem } from '../line'
import { lineOf } from '../testLines'
import { withoutSkuQuantityModeLocked } from './quantityLock'
import { resolveCartLineQuantityState } from './quantityState'

const MATRIX = { skuState: matrixOf({ '黑/M': 2 }, { policy: 'optional' }) }
/**
 * The only cell holds 0, which leaves a line pending where the scene's minQuantity is above 0 and
 * ready in an inventory check.
 */
const EMPTY = { skuState: matrixOf({ '黑/M': 0 }) }
const LOCKED = { customFields: { skuQuantityModeLocked: true } }
const TAG = { customFields: { inventorySale: true } }
const MULTI = { specMode: 'multi' } as const
/**
 * Alone it resolves to "outer", which needs specMode "single" from lineOf; any other mode would
 * give multi_without_matrix.
 */
const DRAFT = { isNewProductDraft: true }
const COUNT = { scene: 'inventoryCheck' } as const

it.each<[string, Partial<CartItem>, string]>([
  ['plain', {}, 'outer'],
  ['with cells left over', MATRIX, 'single_matrix_without_lock'],
  ['that counts colours of its own', { ...MATRIX, ...LOCKED }, 'matrix ready'],
  [
    'that does so where it may not',
    { ...MATRIX, ...LOCKED, scene: 'purchase' },
    'single_registration_not_allowed',
  ],
  ['that has lost them', LOCKED, 'locked_single_without_matrix'],
  ['of goods with colours', { ...MULTI, ...MATRIX }, 'matrix ready'],
  ['that waits for pieces', { ...MULTI, ...EMPTY }, 'matrix pending'],
  ['whose quantity was not summed', { ...MULTI, ...MATRIX, quantity: 0 }, 'matrix pending'],
  ['that was counted at 0', { ...MULTI, ...EMPTY, ...COUNT, quantity: 0 }, 'matrix ready'],
  ['of goods with colours, without any', MULTI, 'multi_without_matrix'],
  ['of a new product', DRAFT, 'outer'],
  ['of a new product that holds cells', { ...DRAFT, ...MATRIX }, 'locked_single_without_matrix'],
  ['of a new product with colours', { ...DRAFT, ...MULTI, ...MATRIX }, 'matrix ready'],
  ['sold by its tag', { ...TAG, ...MATRIX }, 'matrix ready'],
  ['sold by a tag that names no colour', TAG, 'outer'],
])('a line %s: %s', (_line, fields, answer) => {
  const state = resolveCartLineQuantityState(lineOf(fields))
  const { quantitySource, refinementStatus, integrityError } = state
  const told = quantitySource === 'matrix' ? `matrix ${refinementStatus}` : quantitySource
  // The error wins over the source, since every contradictory line has the source "invalid" and
  // the table must tell them apart.
  expect(integrityError ?? told).toBe(answer)
  expect(state.canSubmit).toBe(answer === 'outer' || answer === 'matrix ready')
})

it('the lock leaves no trace when it goes', () => {
  // Undefined and not {}, so that a line without other flags ends up with no flags object.
  expect(withoutSkuQuantityModeLocked({ skuQuantityModeLocked: true })).toBeUndefined()
  const others = { skuQuantityModeLocked: true, displaySku: 'K' }
  expect(withoutSkuQuantityModeLocked(others)).toEqual({ displaySku: 'K' })
})

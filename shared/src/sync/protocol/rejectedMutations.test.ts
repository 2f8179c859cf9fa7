/*
 * Covers the two decisions that follow a refused push: how a refused update is taken back, and
 * what is settled together with the refused row. Both depend on the manifest entry of the table,
 * so the cases name real tables.
 */
import { describe, expect, it } from 'vitest'
import {
  rejectedUpdateRequiresServerSnapshot,
  resolveRejectedMutationIntentScope,
  resolveRejectedUpdateRecoveryStrategy,
} from './rejectedMutations'

describe('a refused update', () => {
  it.each([
    ['product_skus', 'productRollbackOnly'],
    ['customers', 'lwwSnapshotRestore'],
    ['sales_order_details', undefined],
    ['receipts', undefined],
  ])('of %s is taken back by %s', (table, kind) => {
    const refusal = { operation: 'update', table } as const
    // The optional chaining turns a null strategy into undefined, which is how the table above
    // writes "nothing to take back".
    expect(resolveRejectedUpdateRecoveryStrategy(refusal)?.kind).toBe(kind)
    expect(rejectedUpdateRequiresServerSnapshot(refusal)).toBe(kind === 'lwwSnapshotRestore')
  })

  it('has nothing to take back when it was a create, and fails for an unknown table', () => {
    expect(
      resolveRejectedUpdateRecoveryStrategy({ operation: 'create', table: 'customers' }),
    ).toBeNull()
    // The entity type alone would mark this as a product, yet the manifest is asked first, so an
    // unknown table throws instead of getting a strategy.
    expect(() =>
      resolveRejectedUpdateRecoveryStrategy({
        operation: 'update',
        table: 'nowhere',
        entityType: 'product',
      }),
    ).toThrow('[sync] Unknown manifest table: nowhere')
  })
})

describe('a refusal is settled', () => {
  const bill = { field: 'bill_no', value: 'B1' } as const
  const product = { field: 'business_id', value: 'P1' } as const
  // An empty key value counts as no key, so the product is read from the local record and trimmed,
  // ' P1 ' to 'P1'. The customers row has a business id too, but its table is no product table.
  it.each([
    ['with its document', { table: 'sales_order_details', entityKey: bill }, 'order', bill],
    ['with its bill', { table: 'receipts', entityKey: bill }, 'order', bill],
    ['with its product', { table: 'product_skus', entityKey: product }, 'product', product],
    [
      'with the product that its row names',
      {
        table: 'product_skus',
        entityKey: { ...product, value: '' },
        localRecord: { product_business_id: ' P1 ' },
      },
      'product',
      product,
    ],
    ['alone without a product', { table: 'product_skus' }, 'lww', undefined],
    ['alone', { table: 'customers', localRecord: { business_id: 'C1' } }, 'lww', undefined],
  ])('%s', (_with, refusal, kind, entityKey) => {
    const scope = resolveRejectedMutationIntentScope({ operation: 'update', ...refusal })
    // toEqual treats an undefined entityKey like an absent one, so { kind: 'lww' } matches.
    expect(scope).toEqual({ kind, entityKey })
  })
})

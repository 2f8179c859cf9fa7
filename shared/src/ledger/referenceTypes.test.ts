/*
 * Feeds types and headers to the functions that pair a reference type with the one undoing it. The
 * first block covers the mapping both ways and the permission lookup resting on it, the second the
 * check for a cancelled header. Inputs such as "constructor" and "toString" are there because the
 * maps are plain objects, which inherit properties of those names.
 */
import { describe, expect, it } from 'vitest'
import {
  isCancellationReferenceType,
  isDocumentTerminalCancelled,
  normalizeFinanceCancellationSource,
  resolveReferenceTypeForAction,
  resolveReferenceTypeSyncPermission,
} from './referenceTypes'

describe('reference types', () => {
  it.each([
    ['sales', 'cancel', 'sales_cancellation'],
    ['sales_exchange_in', 'cancel', 'sales_exchange_in_cancel'],
    ['sales_cancellation', 'cancel', 'sales_cancellation'],
    ['sales_return', 'cancel', 'sales_return_cancellation'],
    ['inventory_transfer_cancellation', 'cancel', 'inventory_transfer_cancellation'],
    ['sales_exchange_out_cancel', 'create', 'sales_exchange_out'],
    ['sales_return_cancellation', 'create', 'sales_return'],
    ['something_cancel', 'create', 'something_cancel'],
    ['constructor', 'cancel', 'constructor_cancellation'],
  ])('%s, to %s, is written as %s', (type, action, written) => {
    expect(resolveReferenceTypeForAction(type, action)).toBe(written)
  })

  it('count as cancellations only when they undo a known type', () => {
    expect(isCancellationReferenceType('deposit_cancellation')).toBe(true)
    // It ends like a cancellation, but the map pairs no type with it.
    expect(isCancellationReferenceType('inventory_transfer_cancellation')).toBe(false)
    expect(isCancellationReferenceType('toString')).toBe(false)
    // An empty type counts as missing, so the fallback is used and then led back to its source.
    expect(normalizeFinanceCancellationSource('', 'deposit_cancellation')).toBe('deposit')
    expect(normalizeFinanceCancellationSource('withdraw', 'deposit')).toBe('withdraw')
  })

  it('let whoever may buy also void a purchase', () => {
    const permissions = { purchase: 'goods.purchase.create' }
    const permissionOf = (type: string) => resolveReferenceTypeSyncPermission(type, permissions)
    // The permissions name only "purchase"; the cancellation gets there through its source.
    expect(permissionOf('purchase_cancellation')).toBe('goods.purchase.create')
    expect(permissionOf('adjustment')).toBeUndefined()
  })
})

describe('a document is cancelled', () => {
  // Either sign is enough. A time of 0 is a real moment and counts, while an invalid date,
  // unreadable text or an empty string does not.
  it.each([
    [{ status: 'cancelled' }, true],
    [{ status: 'confirmed', cancelledAt: 0 }, true],
    [{ status: 'confirmed', cancelledAt: '2024-03-01 10:00:00+08' }, true],
    [{ status: 'confirmed', cancelledAt: new Date(Number.NaN) }, false],
    [{ status: 'confirmed', cancelledAt: 'soon' }, false],
    [{ status: 'confirmed', cancelledAt: '' }, false],
    [{ status: 'partial', cancelledAt: null }, false],
  ])('%o: %s', (header, cancelled) => {
    expect(isDocumentTerminalCancelled(header)).toBe(cancelled)
  })
})

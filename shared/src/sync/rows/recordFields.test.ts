/*
 * Pins down how the readers choose between keys when values are missing, blank, null or of another
 * type, and how rows are grouped by a field.
 */
import { expect, it } from 'vitest'
import {
  indexRecordsByTrimmedField,
  readRecordField,
  readSentRecordField,
  readSyncRecordBoolean,
  readSyncRecordField,
} from './recordFields'

it('a field is found under its column too, but a column never under its field', () => {
  expect(readRecordField({ tenant_id: 'T' }, 'tenantId')).toBe('T')
  expect(readRecordField({ tenantId: null, tenant_id: 'T' }, 'tenantId')).toBe('T')
  expect(readRecordField({ tenantId: 'T' }, 'tenant_id')).toBeUndefined()
  expect(readRecordField({ tenant_id: null }, 'tenantId')).toBeUndefined()
  // Here null wins over the 5 under the column, unlike in readRecordField.
  expect(readSentRecordField({ paidAmount: null, paid_amount: 5 }, 'paidAmount')).toBeNull()
})

it('the first key that says something counts', () => {
  expect(readSyncRecordField({ a: ' ', b: 7, c: ' x ' }, 'a', 'b', 'c')).toBe('x')
  expect(readSyncRecordField(undefined, 'a')).toBe('')
  // The 1 is no boolean and is passed over, but false is an answer and beats the fallback.
  expect(readSyncRecordBoolean({ a: 1, b: false }, ['a', 'b'], true)).toBe(false)
  expect(readSyncRecordBoolean(undefined, ['a'], true)).toBe(true)
})

it('rows are grouped by any value a shop may type', () => {
  const rows = ['A1', ' A1 ', ' ', '__proto__'].map((code) => ({ code }))
  // Assigning to __proto__ on a plain object would set its prototype; as an own key the group is
  // listed.
  expect(Object.entries(indexRecordsByTrimmedField(rows, 'code'))).toEqual([
    ['A1', [rows[0], rows[1]]],
    ['__proto__', [rows[3]]],
  ])
})

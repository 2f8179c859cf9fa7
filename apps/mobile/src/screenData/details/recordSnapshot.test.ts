/*
 * Checks that a snapshot is a copy limited to the named fields, and that an equal successor gives
 * way to the object already held.
 */
import { expect, it } from 'vitest'
import { defineRecordSnapshot, retainEqualSnapshot } from './recordSnapshot'

it('copies the fields that it names, and watches the columns that can change', () => {
  const snapshot = defineRecordSnapshot<{ id: string; billNo: string; remark: string }>()({
    id: undefined,
    billNo: 'bill_no',
  })
  expect(snapshot.observeColumns).toEqual(['bill_no'])
  const record = { id: '1', billNo: 'SO-1', remark: '' }
  const copy = snapshot.fromRecord(record)
  record.billNo = 'SO-2'
  expect(copy).toEqual({ id: '1', billNo: 'SO-1' })
})

// NaN equals itself and dates compare by their time, but a date never equals a bare number.
it.each([
  [{ at: new Date(5), amount: Number.NaN }, { at: new Date(5), amount: Number.NaN }, 'previous'],
  [{ at: new Date(5) }, { at: new Date(6) }, 'next'],
  [{ at: new Date(5) }, { at: 5 }, 'next'],
  [{ a: 1 }, { a: 1, b: 2 }, 'next'],
  [{ a: undefined }, { b: undefined }, 'next'],
])('of %j and %j keeps the %s one', (previous, next, kept) => {
  // Compares identity, since toEqual would accept either object in the first row.
  expect(retainEqualSnapshot<object>(previous, next)).toBe(kept === 'next' ? next : previous)
})

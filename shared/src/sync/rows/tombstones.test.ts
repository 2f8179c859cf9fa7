/*
 * Pins the values that deleted partners get and the SKU versions that still hold a colour or size.
 */
import { expect, it } from 'vitest'
import {
  buildDeletedCustomerMemberNo,
  buildDeletedCustomerPhone,
  buildDeletedSupplierName,
  filterActiveSkuAttributeReferences,
} from './tombstones'

// ' abc ' and 'abc' share a suffix because the id is trimmed before hashing.
it('a deleted partner gets the same names on every device', () => {
  expect(buildDeletedCustomerMemberNo(' abc ')).toBe('__deleted_customer__07aigaz0ojl5l3')
  expect(buildDeletedCustomerPhone('abc')).toBe('__del_07aigaz0ojl5l3')
  expect(buildDeletedSupplierName('abc')).toBe('__deleted_supplier__07aigaz0ojl5l3')
  expect(() => buildDeletedSupplierName('  ')).toThrow('recordId is required')
})

// A missing flag counts as no match, so { isLatest: true } alone is dropped.
it('only the latest version of a SKU that is not deleted keeps its colour in use', () => {
  const active = { isDeleted: false, isLatest: true }
  const others = [{ isLatest: true }, { isDeleted: true, isLatest: true }, { isDeleted: false }]
  expect(filterActiveSkuAttributeReferences([...others, active])).toEqual([active])
})

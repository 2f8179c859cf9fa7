/*
 * Pins the order in which names are chosen: the trimmed current name, then the recorded one, then
 * a fallback, with the names of deleted suppliers passed over.
 */
import { expect, it } from 'vitest'
import { buildDeletedSupplierName } from '../../sync/rows/tombstones'
import {
  applySupplierMasterNamesToRanking,
  resolveShopDisplayName,
  resolveSupplierDisplayName,
} from './names'

it('a supplier goes by the current name, then by the recorded one', () => {
  expect(resolveSupplierDisplayName(' 锦绣 ', '  ')).toBe('锦绣')
  expect(resolveSupplierDisplayName(' ')).toBe('未知供应商')
  expect(resolveSupplierDisplayName('锦绣', buildDeletedSupplierName('a'))).toBe('锦绣')
  // Plain objects inherit a `constructor` property, so the second row proves that only the map's
  // own entries count as current names.
  const rows = ['a', 'constructor'].map((supplierId) => ({ supplierId, supplierName: '旧名' }))
  expect(applySupplierMasterNamesToRanking(rows, { a: '新名' })).toEqual([
    { supplierId: 'a', supplierName: '新名' },
    { supplierId: 'constructor', supplierName: '旧名' },
  ])
})

it('a shop without a usable name shows the fallback, even an empty one', () => {
  const shops = [{ id: '1', name: ' 总店 ' }, { id: '2' }]
  expect(resolveShopDisplayName(shops, '1')).toBe('总店')
  expect(resolveShopDisplayName(shops, '2')).toBe('门店')
  expect(resolveShopDisplayName(shops, '3', '')).toBe('')
})

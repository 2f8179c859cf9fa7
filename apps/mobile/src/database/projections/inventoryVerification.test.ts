/*
 * Pins down when stored totals are held to be wrong, and how raw SQL rows become the values that
 * are compared. The comparison is tried with one fixed expectation against varying balances, the
 * mapping with rows that mix names, types and duplicates.
 */
import { describe, expect, test } from 'vitest'
import {
  inventoryProjectionRequiresRebuild,
  keepRowsOfLiveProducts,
  mapInventoryProjectionExpectedRows,
  mapLiveProducts,
} from './inventoryVerification'

/**
 * The numbers agree with each other, 5 in less 2 out being 3, and with the 500 and 200 hundredths
 * mapped further down.
 */
const coat = {
  shopId: 'main',
  productBusinessId: 'coat',
  totalQuantity: 3,
  totalInQuantity: 5,
  totalOutQuantity: 2,
}
const coatInTheEast = { ...coat, shopId: 'east' }

describe('the projection', () => {
  // Several cases list the shops in another order, which must not matter. A difference of
  // 0.0000005 passes as noise, while 0.000002 does not.
  test.each([
    ['stays when all agree', [coat, coatInTheEast], false],
    [
      'stays when a difference is only noise',
      [coatInTheEast, { ...coat, totalQuantity: 3.0000005 }],
      false,
    ],
    [
      'is built anew when a quantity is off',
      [coatInTheEast, { ...coat, totalOutQuantity: 2.000002 }],
      true,
    ],
    ['is built anew when a balance is missing', [coat], true],
    [
      'is built anew when a balance is left over',
      [coat, coatInTheEast, { ...coat, shopId: 'west' }],
      true,
    ],
    ['is built anew when a balance is there twice', [coat, coatInTheEast, coat], true],
  ])('%s', (_, actual, isWrong) => {
    expect(inventoryProjectionRequiresRebuild([coat, coatInTheEast], actual)).toBe(isWrong)
  })
})

test('what SQL answers is read under either name, and a product counts once', () => {
  expect(
    mapInventoryProjectionExpectedRows([
      { shop_id: 'main', productBusinessId: 'coat', totalInCents: 500, total_out_cents: '200' },
    ]),
  ).toEqual([coat])

  // The first row of a business id wins, its code is trimmed, an empty category becomes undefined,
  // and a row without an id is left out.
  const products = mapLiveProducts([
    { businessId: 'coat', code: ' C1 ', categoryId: '', status: 'active', createdAt: 7 },
    { businessId: 'coat', code: 'second' },
    { businessId: '', code: 'nobody' },
  ])
  expect(products).toEqual({
    coat: {
      ...{ businessId: 'coat', code: 'C1', categoryId: undefined, status: 'active' },
      createdAtMs: 7,
    },
  })
  expect(keepRowsOfLiveProducts([coat, { ...coat, productBusinessId: 'gone' }], products)).toEqual([
    coat,
  ])
})

/*
 * Stores eight products with codes that are easily confused and checks which of them a line of a
 * slip brings up. First come lines that name a code, with order, score and kind of match, then
 * lines in which a digit may be lost, and last a database that throws. That part has to stay last,
 * because the spy on the database remains in place.
 */
import { expect, test, vi } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { PurchaseOcrCatalogQueryError } from '../errors'
import { ProductSearchService } from './ProductSearchService'

/**
 * XK318 contains K318 but is another item number, so the search for K318 has to leave it out.
 */
const codes = [
  'K318__红',
  'XK318',
  'K318',
  'k318__连衣裙',
  '连衣裙',
  'K9__连衣裙',
  'W1991__风衣',
  '16586',
]

test('a line of a slip means the product with its code, then its style, then what resembles it, and one that has a digit more', async () => {
  const database = await openTestDatabase()
  await storeRows(database, {
    products: codes.map((code) => ({
      tenant_id: 'a',
      is_latest: true,
      business_id: code,
      code,
      cost_price: 10,
    })),
  })
  const service = new ProductSearchService(database, 'a')
  const find = async (proposedCode: string, limit?: number) =>
    (await service.fetchPurchaseOcrCatalogCandidates({ proposedCode, limit })).map(
      ({ productCode, score, matchType, comparisonPrice }) =>
        `${productCode} ${score} ${matchType} ${comparisonPrice}`,
    )
  expect(await find(' K318 ')).toEqual([
    'K318 120 exact 10',
    'K318__红 100 code 10',
    'k318__连衣裙 90 code 10',
  ])
  // Capitals and the separator don't lower the score, but "exact" asks for the very same
  // characters.
  expect(await find('K318/连衣裙', 1)).toEqual(['k318__连衣裙 120 code 10'])
  expect(await find('连衣裙')).toEqual(['连衣裙 120 exact 10'])
  expect(await find(' ')).toEqual([])

  const findAlike = async (proposedCode: string, isTyped = false) =>
    (await service.fetchPurchaseOcrCatalogCandidates({ proposedCode, isTyped })).map(
      ({ productCode, readAs }) => `${productCode} ${readAs}`,
    )
  expect(await findAlike('W991')).toEqual(['W1991__风衣 W1991'])
  expect(await findAlike('w199/风衣')).toEqual(['W1991__风衣 W1991/风衣'])
  // The same text that found W1991 above finds nothing when the user typed it.
  expect(await findAlike('W991', true)).toEqual([])
  expect(await findAlike('K38')).toEqual(['K318 K318', 'K318__红 K318', 'k318__连衣裙 K318'])
  expect(await findAlike('1658')).toEqual(['16586 16586'])
  // The stored code has no such style: the number alone leads to it.
  expect(await findAlike('1586/卫衣')).toEqual(['16586 16586/卫衣'])
  // A new style beside a known one, and one with a letter more.
  for (const code of ['W1990', '16585', '165', '1991']) expect(await findAlike(code)).toEqual([])

  vi.spyOn(database, 'get').mockImplementation(() => {
    throw new Error('disk')
  })
  await expect(find('K318')).rejects.toThrow(PurchaseOcrCatalogQueryError)
})

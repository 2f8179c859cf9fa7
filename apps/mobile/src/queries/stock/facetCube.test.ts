/*
 * Follows the facet cube from stored products to the counts derived from it, then watches it
 * through its shared stream. The first test runs for each entry of ENGINES and expects the same
 * figures from each. The last one checks that a burst of writes ends in one new cube and that a
 * stream that failed is not handed out again.
 */
import { firstValueFrom } from 'rxjs'
import { expect, test, vi } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { ENGINES } from '../testEngines'
import {
  deriveCategoryProductCounts,
  deriveProductStatusCounts,
  mapFacetCubeRawRows,
  resolveProductFacetStatus,
} from './facetCube'
import { fetchProductFacetCube, observeProductFacetCube$ } from './facets'

const product = (category_id: string | null, status: string, row: object = {}) => ({
  tenant_id: 'a',
  is_latest: true,
  category_id,
  status,
  ...row,
})

test.each(ENGINES)('the catalogue is counted by category and status %s', async (_, engine) => {
  const database = await openTestDatabase()
  // Five of these eight count: the deleted one, the one of tenant b and the one whose code is kept
  // out of the catalogue drop out.
  await storeRows(database, {
    products: [
      product('coats', 'active'),
      product('coats', 'active'),
      product('coats', 'inactive'),
      product('', 'inactive'),
      product(null, ''),
      product('coats', 'active', { is_deleted: true }),
      product('coats', 'active', { tenant_id: 'b' }),
      product('coats', 'active', { code: '库存' }),
    ],
  })
  const cube = await fetchProductFacetCube(engine(database), 'a')
  const inactive = resolveProductFacetStatus('inactive')
  // The products with '' and null for a category are in the total only, hence 5 against 3.
  expect(deriveCategoryProductCounts(cube)).toEqual({ total: 5, byCategoryId: { coats: 3 } })
  expect(deriveCategoryProductCounts(cube, inactive)).toEqual({
    total: 2,
    byCategoryId: { coats: 1 },
  })
  // 2 and 2 make 4: the fifth product has an empty status and shows in the total alone.
  expect(deriveProductStatusCounts(cube)).toEqual({ total: 5, active: 2, inactive: 2 })
  expect(await fetchProductFacetCube(engine(database), '')).toEqual([])
})

test('a count that is no number is none', () => {
  const cell = { categoryId: null, status: '', cnt: 0 }
  expect(mapFacetCubeRawRows([{ categoryId: '', cnt: 'many' }])).toEqual([cell])
})

test('many changes at once are counted once, for all who watch', async () => {
  const database = await openTestDatabase()
  const cubes = observeProductFacetCube$(database, 'a')
  expect(observeProductFacetCube$(database, 'a')).toBe(cubes)
  const seen: number[] = []
  const subscription = cubes.subscribe((cube) => seen.push(deriveProductStatusCounts(cube).total))
  await vi.waitFor(() => expect(seen).toEqual([0]))
  // The writes follow each other within the debounce time, so the count goes from 0 to 5 with no
  // step between.
  for (let change = 0; change < 5; change += 1) {
    await storeRows(database, { products: [product('coats', 'active')] })
  }
  await vi.waitFor(() => expect(seen).toEqual([0, 5]))
  expect(await firstValueFrom(cubes)).toHaveLength(1)
  subscription.unsubscribe()

  // Without its table the query fails, and the error has to reach whoever subscribes.
  await database.adapter.unsafeExecute({ sqlString: 'alter table products rename to mislaid' })
  await expect(firstValueFrom(cubes)).rejects.toThrow('products')
  expect(observeProductFacetCube$(database, 'a')).not.toBe(cubes)
})

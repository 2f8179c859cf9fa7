/*
 * Leads the hook through a typed keyword, a spoken one, an empty one and a database that fails.
 * The screen's callback reads `given` and `asked` at each drawing, so the test changes them and
 * then redraws.
 */
import { tonelessPinyin } from '@corvane/shared/recognition'
import { expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { openTestScreen } from '../../platform/testScreen'
import { useProductEntitySearch } from './useProductEntitySearch'

test('names the products a keyword means, by their sound when it was said, and none without a keyword', async () => {
  const database = await openTestDatabase()
  const codes = ['K7__红色外套', 'K9__宏色外套', 'K3__衬衫']
  const products = codes.map((code, index) => ({
    tenant_id: 'a',
    business_id: `p${index}`,
    code,
    pinyin: tonelessPinyin(code),
    is_latest: true,
    status: 'active',
  }))
  await storeRows(database, { products })
  const given = { database, tenantId: 'a', shopId: 's' }
  let asked: Pick<Search, 'keyword' | 'inputSource'> = { keyword: '衬衫', inputSource: 'keyboard' }
  const screen = openTestScreen(() => useProductEntitySearch({ ...given, ...asked }))
  // Waits for the number of items too, as the end of loading alone could still belong to the
  // search before.
  const findIds = async (count: number) => {
    const { items } = await screen.until(({ items, loading }) => !loading && items.length === count)
    return items.map(({ id }) => id)
  }
  expect(await findIds(1)).toEqual(['p2'])
  asked = { keyword: '宏色外套', inputSource: 'voice' }
  screen.redraw()
  // p1 has the spoken characters themselves and comes before p0, which only sounds like them.
  expect(await findIds(2)).toEqual(['p1', 'p0'])
  asked = { keyword: '', inputSource: 'keyboard' }
  screen.redraw()
  expect(await findIds(0)).toEqual([])

  // Another object, so the hook makes a new service and doesn't keep the one with the working
  // database.
  given.database = { get: () => expect.fail('gone') } as never
  asked = { keyword: '衬衫', inputSource: 'keyboard' }
  screen.redraw()
  const { items } = await screen.until(({ error }) => error instanceof Error)
  expect(items).toEqual([])
})

type Search = Parameters<typeof useProductEntitySearch>[0]

import { expect, test } from 'vitest'
import { openTestCatalogue } from '../products/testCatalogue'
import { filterPartnerProductRankingByProductSearch } from './productRanking'

test("a partner's goods are found by the catalogue first, then by the codes on old documents", async () => {
  const database = await openTestCatalogue()
  const row = (productBusinessId: string, productCode: string) => ({
    productBusinessId,
    productCode,
  })
  const items = [row('gone', '旧K1大衣'), row('hat', 'K3'), row('coat', 'old'), row('', 'dayi')]
  const find = async (keyword: string, rows = items) => {
    const request = { database, tenantId: 'a', items: rows, keyword }
    const found = await filterPartnerProductRankingByProductSearch(request)
    return found.map(({ productCode }) => productCode)
  }
  expect(await find('大衣')).toEqual(['old', '旧K1大衣', 'dayi'])
  expect(await find('dayi')).toEqual(['old', '旧K1大衣', 'dayi'])
  expect(await find(' k3 ')).toEqual(['K3'])
  expect(await find('  ')).toEqual(items.map(({ productCode }) => productCode))
  expect(await find('大衣', [row('', '大衣')])).toEqual([])
})

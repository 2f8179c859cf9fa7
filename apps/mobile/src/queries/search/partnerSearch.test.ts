/*
 * Runs both partner searches against a test database that also holds a deleted customer and one of
 * another tenant, neither of which may turn up.
 */
import { expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { recallPartnersByLoosePinyin, searchPartnersByKeyword } from './partnerSearch'

test('partners are offered by name, then phone, then sound', async () => {
  const database = await openTestDatabase()
  const partner = (name: string, fields: object = {}) => ({
    tenant_id: 'a',
    id: name,
    name,
    ...fields,
  })
  await storeRows(database, {
    customers: [
      partner('小王芳'),
      partner('王芳芳', { pinyin: 'wangfangfang' }),
      partner('汪方', { pinyin: 'wangfang' }),
      partner('王芳'),
      partner('李雷', { phone: '138' }),
      partner('王芳走了', { is_deleted: true }),
      partner('王芳别家', { tenant_id: 'b' }),
    ],
  })
  const search = async (keyword: string, limit?: number) =>
    (await searchPartnersByKeyword(database, 'a', 'customers', keyword, { limit })).map(
      ({ name }) => name,
    )
  // By grade 王芳 gets 3, 王芳芳 2 and 小王芳 1; 汪方 shares only the sound, so it comes last.
  expect(await search('王芳')).toEqual(['王芳', '王芳芳', '小王芳', '汪方'])
  expect(await search('王芳', 2)).toEqual(['王芳', '王芳芳'])
  expect(await search('13')).toEqual(['李雷'])
  // No name holds these letters, so all four are found by sound, for which the search sets no
  // order; hence both sides are compared sorted.
  expect((await search('wf')).sort()).toEqual(['小王芳', '汪方', '王芳', '王芳芳'])
  expect(await search('')).toEqual([])

  const recall = async (keyword: string) =>
    (await recallPartnersByLoosePinyin(database, 'a', 'customers', keyword, 2)).map(
      ({ name }) => name,
    )
  expect(await recall('黄番')).toEqual(['汪方', '王芳'])
  expect(await recall('wf')).toEqual([])
})

import { expect, test } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { recallPartnersByLoosePinyin, searchPartnersByKeyword } from './search'

test('partners are found by name first, then by phone, then by sound', async () => {
  const database = await openTestDatabase()
  const customer = (id: string, phone = '', row: object = {}) => ({
    tenant_id: 'a',
    id,
    name: id,
    phone,
    ...row,
  })
  await storeRows(database, {
    customers: [
      customer('小李丽'),
      customer('李丽丽'),
      customer('李丽', '13800'),
      customer('黎力', '', { pinyin: 'li li' }),
      customer('王五', '13900'),
      customer('李丽娜', '', { is_deleted: true }),
    ],
  })
  const find = async (keyword: string, limit?: number) =>
    (await searchPartnersByKeyword(database, 'a', 'customers', keyword, { limit })).map(
      ({ id }) => id,
    )
  expect(await find('李丽')).toEqual(['李丽', '李丽丽', '小李丽', '黎力'])
  expect(await find('李丽', 2)).toEqual(['李丽', '李丽丽'])
  expect(await find('139')).toEqual(['王五'])
  expect(await find('ww')).toEqual(['王五'])
  expect(await find('wangwu')).toEqual(['王五'])
  expect(await find(' ')).toEqual([])

  const heard = await recallPartnersByLoosePinyin(database, 'a', 'customers', '汪武', 1)
  expect(heard.map(({ name }) => name)).toEqual(['王五'])
})

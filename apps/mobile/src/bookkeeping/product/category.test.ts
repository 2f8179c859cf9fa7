/*
 * Creates a category in the test shop and asks for it again without the spaces, which must give
 * back the same id. A user with only a sales permission is then refused.
 */
import { expect, it } from 'vitest'
import { recordsOf } from '../../database/models'
import { openTestShop, SHOP } from '../testShop'
import { createProductCategory } from './category'

it('creates a category once, for those who may', async () => {
  const database = await openTestShop()
  const { tenantId, shopId, permissions, operatedBy: userId } = SHOP
  const author = { tenantId, shopId, permissions, userId }
  const id = await createProductCategory(database, author, ' 连衣裙 ')
  expect(await createProductCategory(database, author, '连衣裙')).toBe(id)
  const categories = await recordsOf(database, 'product_categories').query().fetch()
  // 未分类 was in the shop before; the two calls added one row.
  expect(categories.map(({ name }) => name)).toEqual(['未分类', '连衣裙'])
  const clerk = { ...author, permissions: ['sales.create'] }
  await expect(createProductCategory(database, clerk, '裤子')).rejects.toThrow('无权限操作')
})

import { expect, test } from '../../../../../../tools/browserTest'
import {
  makeCaller,
  makeMovement,
  makeProduct,
  makeRow,
  makeSku,
  pushOf,
} from '../../../../../server/src/sync/testRows'
import { button, expectSynced, openBusiness, signIn } from '../../../app/browserTests/signInSteps'

test('goods go back to their supplier: less stock, and less that is owed to him', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  const { id: userId, tenantId, shopId } = owner.user
  const caller = makeCaller({ userId, tenantId, shopId })
  const supplier = makeRow(caller, { name: '东街制衣', phone: '13900000001' })
  const belt = makeProduct(caller, { code: 'B200', specMode: 'single', costPrice: 40 })
  const sku = makeSku(caller, belt, { costPrice: 40 })
  const delivery = { type: 'init', referenceType: 'product_init', skuBusinessId: sku.businessId }
  await owner.ask(
    'POST',
    'sync/push',
    pushOf({
      suppliers: [supplier],
      products: [belt],
      product_skus: [sku],
      stock_movements: [makeMovement(caller, '', { ...delivery, quantity: 3 })],
    }),
  )
  await signIn(page, owner)
  await expectSynced(page)
  await button(page, '采购退货').click()

  const search = page.getByPlaceholder('输入款号搜索...')
  await expect(search).not.toBeEditable()
  await button(page, '选择供应商').click()
  await page.getByText('东街制衣').click()
  await search.fill('b2')
  await button(page, 'B200').click()
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  const line = page.getByTestId('purchaseReturn-cart-list')
  await line.getByRole('textbox', { name: '数量' }).fill('5')
  await button(page, '确认退货').click()
  const shortage = page.getByRole('alertdialog')
  await expect(shortage).toContainText('库存不足')
  await shortage.getByRole('button', { name: '返回修改' }).click()
  await line.getByRole('textbox', { name: '数量' }).fill('2')
  await button(page, '确认退货').click()
  const success = page.getByRole('dialog')
  await expect(success).toContainText(/采购退货成功.*¥80.*单据号：PR/s)
  await button(page, '再来一单').click()
  await expect(page.getByText('暂无退货商品')).toBeVisible()
  await button(page, '选择供应商').click()
  await page.getByText('东街制衣').click()
  await search.fill('b2')
  await expect(page.getByText('库存 1')).toBeVisible()
})

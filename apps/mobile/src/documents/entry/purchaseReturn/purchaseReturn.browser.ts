import { expect, test } from '../../../../../../tools/browserTest'
import { button, enterShop, openBusiness } from '../../../app/browserTests/signInSteps'
import { addSupplier, stock } from '../../../app/browserTests/stockOnServer'

test('goods go back to their supplier: less stock, and less that is owed to him', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  await addSupplier(owner, '东街制衣')
  await stock(owner, { code: 'B200', costPrice: 40, pieces: 3 })
  await enterShop(page, owner)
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

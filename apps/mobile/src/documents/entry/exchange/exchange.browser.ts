/*
 * Runs sales returns and exchanges through the real screens in a browser. The first test follows
 * one unpaid sale through a partial return, a walk-in exchange and an attempt to return too much;
 * the second checks which price goods carry when they come back and go out again. The steps build
 * on each other: later amounts depend on the documents written earlier in the same test.
 */
import { expect, test } from '../../../../../../tools/browserTest'
import {
  callerOf,
  makeCustomer,
  makeProduct,
  makeSale,
  makeSku,
} from '../../../../../server/src/sync/testRows'
import { openScreen, storeRows } from '../../../app/browserTests/insidePage'
import { button, enterShop, expectHome, openBusiness } from '../../../app/browserTests/signInSteps'
import { openShopWith } from '../../../app/browserTests/stockOnServer'

test('goods of a sale that was never paid come back without money, and a difference is paid at once', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  await enterShop(page, owner)
  const caller = callerOf(owner.user)
  const customer = makeCustomer(caller)
  const belt = makeProduct(caller, { specMode: 'single', retailPrice: 30 })
  const sku = makeSku(caller, belt, { retailPrice: 30 })
  // Two belts at 30 make 60, none of it paid. This debt is what the refunds below are set against.
  const sale = makeSale(caller, {
    total: 60,
    customerId: String(customer.id),
    productBusinessId: String(belt.businessId),
    skuBusinessId: String(sku.businessId),
  })
  await storeRows(page, { ...sale, customers: [customer], products: [belt], product_skus: [sku] })
  await openScreen(page, 'SalesOrderDetail', { orderId: sale.sales_orders?.[0]?.id })
  await button(page, '退换货').click()

  await expect(page.getByText('尚欠 ¥60')).toBeVisible()
  // The goods come from a sale of this customer, so the customer cannot be changed while they are
  // in the cart.
  await expect(button(page, '选择客户，当前：王芳')).toBeDisabled()
  const quantity = page.getByRole('textbox', { name: '数量' })
  await expect(quantity).toHaveValue('2')
  await quantity.fill('1')
  const refund = page.getByRole('textbox', { name: '实退' })
  await refund.click()
  // Typed key by key, because the field passes through "12." on the way and must not drop the
  // point before the 5 arrives.
  await refund.pressSequentially('12.5', { delay: 50 })
  await expect(refund).toHaveValue('12.5')
  // With the field emptied the amount is worked out again. One belt back is worth 30 and 60 is
  // still unpaid, so no cash is due and the debt falls by 30.
  await refund.fill('')
  await button(page, '确认提交').click()
  const success = page.getByRole('dialog')
  await expect(success).toContainText('销售退换货单创建成功')
  await expect(success).toContainText('冲减账款 ¥30')
  await button(page, '再来一单').click()

  // A walk-in customer takes two for one, and pays the difference.
  const search = page.getByPlaceholder('输入款号搜索...')
  await search.fill('a100')
  await button(page, 'A100').click()
  await page.getByRole('tab', { name: /^换出/ }).click()
  await search.fill('a100')
  await button(page, 'A100').click()
  // Two out at 30 less one back at 30 leaves 30, which a walk-in customer pays at once.
  await quantity.fill('2')
  await button(page, '确认提交').click()
  await page.getByRole('alertdialog').getByRole('button', { name: '继续提交' }).click()
  await expect(success).toContainText('实收金额')
  await expect(success).toContainText('¥30')
  await button(page, '再来一单').click()
  await openScreen(page, 'Customers')
  // Still 60 - 30 = 30: the walk-in exchange in between did not touch this customer's debt.
  await expect(page.getByRole('button', { name: /王芳.*¥30/ })).toBeVisible()

  // One of the two has come back already: money for both would go out twice.
  await openScreen(page, 'SalesOrderDetail', { orderId: sale.sales_orders?.[0]?.id })
  await expect(page.getByTestId('document-detail-outcome').last()).toContainText('本单欠款¥30')
  const question = page.getByRole('alertdialog')
  // The sale cannot be voided and reopened while a return made from it stands; the dialog asks for
  // that one to be voided first.
  await button(page, '作废重开').click()
  await expect(question).toContainText('请先作废退换货单')
  await question.getByRole('button').click()
  await button(page, '退换货').click()
  // The return is filled with what is left of the sale, 2 - 1 = 1. Raising it to 2 is stopped on
  // submitting, with the remaining count in the message.
  await expect(quantity).toHaveValue('1')
  await quantity.fill('2')
  await button(page, '确认提交').click()
  await expect(question).toContainText('A100 [红 M] 原单还可退1件')
  await question.getByRole('button', { name: '返回修改' }).click()

  // Without the goods of the sale nothing ties the customer to it.
  await expect(button(page, '选择客户，当前：王芳')).toBeDisabled()
  // Removing the only line lifts the lock and hides the note, but the original order stays in the
  // form. That is why adding the product again brings both back below.
  await button(page, '删除商品').click()
  await expect(button(page, '选择客户，当前：王芳')).toBeEnabled()
  await expect(page.getByText('原单 SO1')).toBeHidden()
  // They were deleted by mistake.
  await search.fill('a100')
  await button(page, 'A100').click()
  await expect(button(page, '选择客户，当前：王芳')).toBeDisabled()
  await expect(page.getByText('原单 SO1')).toBeVisible()
})

test('who exchanges what was cheaper pays nothing, less only for a worn piece, and the usual price next time', async ({
  page,
}) => {
  await openShopWith(page, 'A100')
  // The label's parent also holds the amount, so the text checks can see both.
  const due = page.getByText('应收').locator('..')
  const begin = async (screen: string) => {
    await page.reload()
    await expectHome(page)
    await openScreen(page, screen)
    await page.getByRole('button', { name: /^选择客户/ }).click()
    await page.getByText('王芳').click()
  }
  const add = async () => {
    await page.getByPlaceholder('输入款号搜索...').fill('A100')
    await button(page, 'A100').click()
  }
  await begin('Sales')
  await add()
  await expect(due).toContainText('¥99')
  await page.getByRole('button', { name: /^优惠/ }).click()
  // 99 less a discount of 10 means the customer really gave 89, and that is the price at which the
  // piece is taken back below.
  await page.getByRole('dialog').getByRole('textbox').fill('10')
  await page.keyboard.press('Enter')
  await button(page, '确认开单').click()
  await button(page, '再来一单').click()

  await begin('SalesReturnExchange')
  await add()
  await expect(page.getByText('应退').locator('..')).toContainText('¥89')
  await page.getByRole('tab', { name: /^换出/ }).click()
  await add()
  // 89 back and 89 out cancel out. The end anchor keeps an amount such as ¥0.5 from passing.
  await expect(due).toContainText(/¥0$/)
  await page.getByRole('tab', { name: /^退回/ }).click()
  // The worn piece is credited with 50 instead of 89, so 89 - 50 = 39 is due.
  await page.getByRole('textbox', { name: '单价' }).fill('50')
  await expect(due).toContainText('¥39')
  await button(page, '确认提交').click()
  // Nothing was entered as paid, and for a named customer that means the 39 is owed, not
  // collected.
  await expect(page.getByRole('dialog')).toContainText('王芳 · 实收 ¥0 · 欠 ¥39')
  await button(page, '再来一单').click()

  await begin('Sales')
  await add()
  // The 89 of the exchange does not become the customer's price; a new sale starts at 99 again.
  await expect(due).toContainText('¥99')
})

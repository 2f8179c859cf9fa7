/*
 * Runs the partner pages in a real browser against rows pushed through the sync endpoint. The
 * first two tests follow a customer's debt through sales, receipts and voids, and compare the
 * figure in the list, on the tab and in the account after the steps that change it. The last one
 * signs in as a clerk with a single right and looks for purchase prices that must not show. Each
 * test opens its own business, so the bill numbers can repeat between them.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../tools/browserTest'
import {
  callerOf,
  cancelSale,
  makeCustomer,
  makeRow,
  makeSale,
  payLater,
  pushOf,
} from '../../../../server/src/sync/testRows'
import { openScreen } from '../../app/browserTests/insidePage'
import {
  button,
  enterShop,
  hire,
  type Member,
  openBusiness,
} from '../../app/browserTests/signInSteps'

/**
 * Matched by its beginning only, since the rest of the name is the amount owed and changes during
 * a test.
 */
const accountButton = (page: Page) => page.getByRole('tab', { name: /^看钱（/ })

/** The button, the account's last figure and, on the way back, the list. */
async function expectOwed(page: Page, amount: string): Promise<void> {
  // Expects the account view to be open already and leaves it open again, so calls can follow one
  // another. The way through the list is needed because the list shows the debt on its own.
  await expect(accountButton(page)).toHaveText(`看钱（欠${amount}）`)
  await expect(page.getByLabel(`期末应收 ${amount}`)).toBeInViewport({ ratio: 1 })
  await button(page, '返回').last().click()
  await expect(page.getByRole('button', { name: /王芳/ })).toContainText(amount)
  await page.getByRole('button', { name: /王芳/ }).click()
  await accountButton(page).click()
}

/**
 * Starts from the account view and ends with SO-1 ticked but not confirmed. The caller confirms,
 * because the amount on that button is part of what it checks.
 */
async function receiveForSale(page: Page): Promise<void> {
  await button(page, '收款').click()
  await page.getByRole('button', { name: /^关联单据/ }).click()
  await page.getByRole('checkbox', { name: /SO-1/ }).click()
}

test('list, button and account tell the same debt after a sale, a receipt and their void', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  const caller = callerOf(owner.user)
  const customer = makeCustomer(caller)
  // The only unpaid sale here, so the debt starts at 200.
  const sale = makeSale(caller, { billNo: 'SO-1', total: 200, customerId: String(customer.id) })
  await owner.ask('POST', 'sync/push', pushOf({ ...sale, customers: [customer] }))
  // What is paid changes nothing but the length of the list.
  for (const billNo of ['SO-2', 'SO-3', 'SO-4']) {
    const bill = { billNo, paid: 200, customerId: String(customer.id), at: Date.now() }
    await owner.ask('POST', 'sync/push', pushOf(makeSale(caller, bill)))
  }
  await enterShop(page, owner)
  await button(page, '客户').click()
  await page.getByRole('button', { name: /王芳/ }).click()
  await accountButton(page).click()
  await expectOwed(page, '¥200')

  await receiveForSale(page)
  // The button offers the full open amount of the ticked sale, and the amount field starts from
  // it.
  await button(page, '确定 1 笔 ¥200').click()
  const amount = page.getByTestId('settlement-amount')
  await expect(amount).toHaveValue('200')
  await amount.fill('50.5')
  await button(page, '确认收款').click()
  await button(page, '完成').click()
  // 200 owed less 50.5 received leaves 149.5.
  await expectOwed(page, '¥149.5')

  await button(page, '对账单').click()
  // The wait starts before the click that opens the new page. Started afterwards, it could miss
  // the event and hang.
  const opened = page.context().waitForEvent('page')
  await page.getByRole('alertdialog').getByRole('button', { name: '打开' }).click()
  const statement = await opened
  await expect(statement.getByRole('heading', { name: '王芳 的对账单' })).toBeVisible()
  await expect(statement.getByText('¥149.5')).toBeVisible()
  await statement.close()

  // Voiding the receipt takes back the 50.5, so the debt must return from 149.5 to 200.
  await page.getByTestId(/^statement-receipt:/).click()
  await button(page, '作废').click()
  await button(page, '确认作废').click()
  await expect(page.getByText('已作废').first()).toBeVisible()
  // The list below gets shorter while it is covered.
  await expect(page.getByTestId(/^statement-receipt:/)).toHaveCount(0)
  // Leaves the receipt's page first, as `expectOwed` starts from the account.
  await button(page, '返回').last().click()
  await expectOwed(page, '¥200')

  // Money for no certain sale settles it all the same.
  await button(page, '收款').click()
  await amount.fill('30')
  await button(page, '确认收款').click()
  await button(page, '完成').click()
  // The 30 was taken without choosing a sale, yet SO-1 now has 200 - 30 = 170 open.
  await receiveForSale(page)
  await button(page, '确定 1 笔 ¥170').click()
  await expect(amount).toHaveValue('170')
  // 200 against the 170 still open is 30 too much, which the page announces as a prepayment before
  // anything is confirmed.
  await amount.fill('200')
  await expect(page.getByText('比欠款多 ¥30，多出的记为预收')).toBeVisible()
})

test('money for a sale that others settle meanwhile is taken only after a question', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  const caller = callerOf(owner.user)
  const customer = makeCustomer(caller)
  const customerId = String(customer.id)
  const sale = makeSale(caller, { billNo: 'SO-1', total: 200, customerId })
  await owner.ask('POST', 'sync/push', pushOf({ ...sale, customers: [customer] }))
  // A second unpaid sale keeps the customer in debt after SO-1 is void, so the last figure can be
  // checked.
  const other = makeSale(caller, { billNo: 'SO-2', total: 300, customerId, at: Date.now() })
  await owner.ask('POST', 'sync/push', pushOf(other))
  await enterShop(page, owner)
  await button(page, '客户').click()
  await page.getByRole('button', { name: /王芳/ }).click()
  await accountButton(page).click()
  // SO-1 is ticked before others touch it; what follows changes it under the open page.
  await receiveForSale(page)

  for (const head of sale.sales_orders ?? []) {
    const { created, updated } = payLater(caller, head, 150)
    // Someone else receives 150 for SO-1. The button must follow from 200 to 50 without the page
    // being opened anew.
    await owner.ask('POST', 'sync/push', pushOf(created, updated))
    await button(page, '确定 1 笔 ¥50').click()
    const { sales_orders } = created
    // The void is built on the order head that the payment of 150 created, not on the one first
    // pushed, so it follows the latest state of the sale.
    await owner.ask('POST', 'sync/push', cancelSale(caller, { ...sale, sales_orders }))
  }
  await expect(page.getByText('所选单据刚有收款、退货或作废，未收 ¥0')).toBeVisible()
  // The sale has nothing left open, but the amount already taken over stays at 50 and isn't reset.
  await expect(page.getByTestId('settlement-amount')).toHaveValue('50')
  // Cancelling the question must leave the form usable, so that the same receipt can be confirmed
  // a second time.
  await button(page, '确认收款').click()
  await button(page, '取消').click()
  // The money is there all the same.
  await button(page, '确认收款').click()
  await button(page, '仍要收款').click()
  await button(page, '完成').click()
  // SO-1 is void and no longer counts. Of the 300 for SO-2, the 150 and the 50 received are taken
  // off, which leaves 100.
  await expectOwed(page, '¥100')
})

/** Ten pieces for 1,234 yuan, unpaid. */
async function buy(owner: Member): Promise<string> {
  const caller = callerOf(owner.user)
  const { shopId, userId } = caller
  const supplier = makeRow(caller, { name: '广州制衣' })
  const supplierId = String(supplier.id)
  // Shared by the order and its line, so both carry the same bill number and sequence. Each still
  // gets an `eventId` of its own.
  const bill = { shopId, billNo: 'PO-1', sequence: 1, eventType: 'created', isLatest: true }
  const order = makeRow(caller, {
    ...bill,
    eventId: crypto.randomUUID(),
    supplierId,
    supplierName: '广州制衣',
    billDate: Date.now(),
    status: 'confirmed',
    totalQuantity: 10,
    totalAmount: 1234,
    finalAmount: 1234,
    operatedBy: userId,
  })
  // 10 pieces at 123.4 make the 1234 of the order, so neither the line nor the total may show up
  // for the clerk.
  const line = makeRow(caller, {
    ...bill,
    eventId: crypto.randomUUID(),
    orderId: order.id,
    lineBusinessId: crypto.randomUUID(),
    skuBusinessId: crypto.randomUUID(),
    productBusinessId: crypto.randomUUID(),
    productCode: 'A1',
    sku: 'A1',
    colorName: '红',
    sizeName: 'M',
    sortOrder: 1,
    quantity: 10,
    unitPrice: 123.4,
    amount: 1234,
  })
  const rows = {
    suppliers: [supplier],
    purchase_orders: [order],
    purchase_order_details: [line],
  }
  await owner.ask('POST', 'sync/push', pushOf(rows))
  // The id is needed to open the supplier's page directly.
  return supplierId
}

test('who may not see what goods cost reads no such figure on a supplier’s page', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  const supplierId = await buy(owner)
  const clerk = await hire(page, owner)
  // The right to view suppliers alone, without 'sensitive.price.purchase', which is what hides the
  // amounts.
  const permissions = ['goods.purchase.view_supplier']
  const role = await owner.ask('POST', 'system/roles', { name: '理货', permissions })
  const shopRoles = [{ shopId: owner.user.shopId, roleId: roleIdOf(role), isDefault: true }]
  await owner.ask('PUT', `system/staff/${clerk.user.id}/shop-roles`, { shopRoles })
  await enterShop(page, clerk)

  await openScreen(page, 'SupplierDetail', { supplierId })
  // Waits until the goods are there. Without it the check that no price is shown could pass on a
  // page that is still empty.
  await expect(page.getByText('A1', { exact: true })).toBeVisible()
  await expect(page.getByText('¥**').last()).toBeVisible()
  await page.getByRole('tab', { name: '进货记录' }).click()
  await expect(page.getByText('共 10 件')).toBeVisible()
  // Matches the amount with and without a thousands separator. The count of 10 pieces, checked
  // just before, proves that the records have loaded.
  await expect(page.locator('body')).not.toContainText(/1,?234/)
  await accountButton(page).click()
  // The statement names the purchase but masks its amount, so both the mask and the missing figure
  // are checked.
  await expect(page.getByTestId('statement-purchase_order:PO-1')).toContainText('¥**')
  await expect(page.getByTestId('statement-purchase_order:PO-1')).not.toContainText(/1,?234/)
})

/**
 * The answer is of unknown type, so it is narrowed before its id is read. Anything without an id
 * gives an empty string.
 */
function roleIdOf(role: unknown): string {
  return typeof role === 'object' && role && 'id' in role ? String(role.id) : ''
}

import { readFile } from 'node:fs/promises'
import { expect, type Page } from '@playwright/test'
import { test } from '../../../../../../tools/browserTest'
import {
  callerOf,
  makeCustomer,
  makeSale,
  type RowsByTable,
} from '../../../../../server/src/sync/testRows'
import { find, openScreen, sell, storeRows } from '../../../app/browserTests/insidePage'
import { button, enterShop, type Member, openBusiness } from '../../../app/browserTests/signInSteps'
import type { ReceiptInput } from '../../../bookkeeping/services/partnerMoney'

/** Two sales of 200 to one customer: a receipt for the first of them, and another for both. */
async function sellTwice(page: Page, { user }: Member) {
  const caller = callerOf(user)
  const { userId, tenantId, shopId, permissions } = caller
  const customer = makeCustomer(caller)
  const customerId = String(customer.id)
  const sales = ['SO-1', 'SO-2'].map((billNo) => makeSale(caller, { billNo, customerId }))
  const customers: RowsByTable = { customers: [customer] }
  for (const rows of [customers, ...sales]) await storeRows(page, rows)
  const orders = sales.map((rows) => {
    const [order] = rows.sales_orders ?? []
    return { orderId: String(order?.id), billNo: String(order?.billNo), unpaidAmount: 200 }
  })
  const entry = { tenantId, shopId, customerId, operatedBy: userId, permissions }
  await receive(page, { ...entry, billNo: 'REC-1', amount: 50, orders: orders.slice(0, 1) })
  await receive(page, { ...entry, billNo: 'REC-2', amount: 250, orders })
  return orders
}

async function receive(page: Page, receipt: ReceiptInput): Promise<void> {
  const services = await find<typeof import('../../../services/container')>(page, 'mobileContainer')
  await services.evaluate(
    ({ mobileContainer }, input) =>
      mobileContainer.resolve('MONEY_FLOW_SERVICE').createReceipt(input),
    receipt,
  )
}

test('who voids a sale is told before and after which of its receipts go with it', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  await enterShop(page, owner)
  const [first] = await sellTwice(page, owner)
  await openScreen(page, 'SalesOrderDetail', { orderId: first?.orderId })
  await expect(page.getByTestId('document-detail-outcome')).toContainText('¥200')

  const question = page.getByTestId('document-void-dialog')
  await button(page, '作废重开').click()
  await expect(question.getByTestId('linked-receipt-REC-1')).toContainText('重新收款')
  // Nothing was paid with the sale itself.
  await expect(question).not.toContainText('实收')
  await question.getByRole('button', { name: '取消' }).click()
  await button(page, '作废').click()
  await expect(question.getByTestId('linked-receipt-REC-1')).toContainText('¥50作废')
  await expect(question.getByTestId('linked-receipt-REC-2')).toContainText('仍然生效')
  await question.getByLabel('作废原因').fill('开错了')
  await button(page, '确认作废').click()
  const answer = page.getByRole('alertdialog')
  await expect(answer).toContainText('收款单 REC-1 已作废')
  await expect(answer).not.toContainText('REC-2')
  await answer.getByRole('button').click()
  await expect(page.getByText('开错了')).toBeVisible()
  await expect(button(page, '作废')).toBeHidden()

  await openScreen(page, 'FinancialDocumentDetail', { type: 'receipt', billNo: 'RCT-REC-2' })
  await button(page, '打开单据 SO-2').click()
  // What REC-2 had paid for the other sale has settled this one.
  const outcome = page.getByTestId('document-detail-outcome').last()
  await expect(outcome).toContainText('本单应收')
  await button(page, '作废').click()
  await button(page, '确认作废').click()
  await expect(button(page, '作废')).toBeHidden()
  await expect(outcome).toContainText('本单应收')
})

test('a sale goes to its customer as a picture, and into the cart as a new one', async ({
  page,
}) => {
  await enterShop(page, await openBusiness(page))
  await sell(page, 'SO-1')
  await openScreen(page, 'SalesOrderDetail', { orderId: await readOrderId(page) })

  const picture = page.waitForEvent('download')
  await button(page, '分享').click()
  const bytes = await readFile(await (await picture).path())
  // Width and height stand at the head of a PNG file. A receipt has more lines than it is wide.
  expect(bytes.readUInt32BE(16)).toBe(420)
  expect(bytes.readUInt32BE(20)).toBeGreaterThan(400)

  await button(page, '复制开单').click()
  await expect(page.getByRole('heading', { name: '销售', exact: true })).toBeVisible()
  await expect(page.getByText('A100').last()).toBeVisible()
  await expect(page.getByText('¥200').last()).toBeVisible()

  // Somebody has worked on that sale by now: another copy must not wipe it without a word.
  const quantity = page.getByRole('textbox', { name: '数量' }).last()
  await quantity.fill('5')
  await quantity.press('Enter')
  const copyAgain = async (answer: string) => {
    await openScreen(page, 'SalesOrderDetail', { orderId: await readOrderId(page) })
    await button(page, '复制开单').click()
    const question = page.getByRole('alertdialog', { name: '当前销售单还没开出' })
    await question.getByRole('button', { name: answer }).click()
  }
  await copyAgain('取消')
  await expect(quantity).toHaveValue('5')
  await copyAgain('直接替换')
  await expect(quantity).toHaveValue('2')
})

test('who may not know what goods cost reads no price on a purchase, and can share none', async ({
  page,
}) => {
  const { user, ...account } = await openBusiness(page)
  await enterShop(page, account)
  const bought = makeSale(callerOf(user), { billNo: 'PO-1' })
  const { sales_orders: purchase_orders = [], sales_order_details: purchase_order_details = [] } =
    bought
  await storeRows(page, { purchase_orders, purchase_order_details })
  await openScreen(page, 'PurchaseOrderDetail', { orderId: purchase_orders[0]?.id })
  const shown = page.getByTestId('document-detail-page')
  await expect(shown).toContainText('¥200')

  // The last of them lets the user begin at the home.
  await restrict(page, ['goods.purchase.view', 'goods.purchase.create', 'reports.account.view'])
  await openScreen(page, 'PurchaseOrderDetail', { orderId: purchase_orders[0]?.id })
  await expect(shown.last()).toContainText('单价: ¥**')
  await expect(shown.last()).not.toContainText(/¥\d/)
  await expect(button(page, '复制开单')).toBeVisible()
  await expect(button(page, '分享')).toBeHidden()
})

test('who may not see the sales of others opens only their own', async ({ page }) => {
  const { user, ...account } = await openBusiness(page)
  await enterShop(page, account)
  const caller = callerOf(user)
  const own = makeSale(caller, { billNo: 'SO-1' })
  const others = makeSale({ ...caller, userId: crypto.randomUUID() }, { billNo: 'SO-2' })
  for (const rows of [own, others]) await storeRows(page, rows)
  await restrict(page, ['sales.view', 'reports.sales.view'])

  await openScreen(page, 'SalesOrderDetail', { orderId: own.sales_orders?.[0]?.id })
  await expect(page.getByTestId('document-detail-page').last()).toContainText('¥200')
  await openScreen(page, 'SalesOrderDetail', { orderId: others.sales_orders?.[0]?.id })
  await expect(page.getByText('查看其他用户的销售单')).toBeVisible()
})

/** As after the owner has changed the user's role. */
async function restrict(page: Page, permissions: string[]): Promise<void> {
  const state = await find<typeof import('../../../services/session/authState')>(
    page,
    'setSessionUser',
  )
  await state.evaluate(({ getSessionUser, setSessionUser }, kept) => {
    const user = getSessionUser()
    if (!user) throw new Error('Nobody is signed in')
    const shops = user.shops.map((shop) => ({
      ...shop,
      role: { ...shop.role, permissions: kept },
    }))
    setSessionUser({ ...user, isSuperAdmin: false, shops })
  }, permissions)
}

async function readOrderId(page: Page): Promise<string> {
  const instance = await find<typeof import('../../../database/instance')>(page, 'getDatabase')
  return instance.evaluate(async ({ getDatabase }) => {
    const [order] = await getDatabase().get('sales_orders').query().fetch()
    return order?.id ?? ''
  })
}

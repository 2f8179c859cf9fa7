/*
 * Drives the report screens in a browser page and compares the texts they show. Each test signs an
 * owner in and enters the shop first, then changes the tables inside the page, and only then opens
 * the screen. One test stores a sale of today, an older sale and a purchase, and follows their
 * sums through the tabs. The other takes a table away by renaming it, looks at the failures, then
 * gives it back and retries.
 */
import { expect, test } from '../../../../tools/browserTest'
import { callerOf, makeRow, makeSale, type RowsByTable } from '../../../server/src/sync/testRows'
import { openScreen, renameTable, storeRows } from '../app/browserTests/insidePage'
import { enterShop, openBusiness } from '../app/browserTests/signInSteps'

test("the reports add up the day's documents", async ({ page }) => {
  const owner = await openBusiness(page)
  await enterShop(page, owner)
  const caller = callerOf(owner.user)
  const now = Date.now()
  // The given fields are spread last, so they win over those of the header. It takes the headers
  // from sales_orders, or an empty list where there are none.
  const headersOf = ({ sales_orders = [] }: RowsByTable, fields: object) =>
    sales_orders.map((header) => ({ ...header, discountAmount: 0, ...fields }))
  // Of 128.5 only 100 is paid, so the finance tab can be told apart from the sales tab by its
  // ¥100.
  const sale = makeSale(caller, { billNo: 'SO-1', total: 128.5, paid: 100 })
  // In cents, both together are more than a plain number holds exactly.
  const older = makeSale(caller, { billNo: 'SO-0', total: 90_071_992_547_400 })
  // The purchase comes from the sale builder too; its headers and lines are put under the purchase
  // tables below.
  const bought = makeSale(caller, { billNo: 'PO-1', total: 60 })
  const supplier = makeRow(caller, { name: '王记服饰' })
  await storeRows(page, {
    ...sale,
    sales_orders: [
      ...headersOf(sale, { billDate: now }),
      ...headersOf(older, { billDate: now - 3 * 86_400_000 }),
    ],
    sales_order_details: [
      ...(sale.sales_order_details ?? []).map((line) => ({ ...line, totalCost: 50 })),
      ...(older.sales_order_details ?? []),
    ],
    receipts: sale.receipts?.map((receipt) => ({ ...receipt, receiptDate: now })) ?? [],
    suppliers: [supplier],
    purchase_orders: headersOf(bought, { billDate: now, supplierId: supplier.id }),
    purchase_order_details: bought.sales_order_details ?? [],
  })

  await openScreen(page, 'UnifiedReport')
  const figures = page.getByTestId('stat-card-value-display')
  const openTab = (name: string) =>
    page.getByTestId('unified-report-main-tabs').getByText(name).click()
  // Only today's sale counts here, as the older one is billed three days back. The last figure is
  // 128.5 less the totalCost of 50, which is 78.5.
  await expect(figures).toHaveText(['¥128.5', '2', '1', '¥78.5'])
  await openTab('财务')
  await expect(page.getByText('¥100', { exact: true })).not.toHaveCount(0)
  await openTab('进货')
  await expect(figures).toHaveText(['¥60', '2', '1'])
  await page.getByText('供应商', { exact: true }).last().click()
  await expect(page.getByText('王记服饰')).toBeVisible()
  await openTab('销售')
  await page.getByText('近7天').click()
  // Seven days take in both sales: 90,071,992,547,400 + 128.5. In cents that is
  // 9,007,199,254,752,850, past 2^53, so a sum kept in plain cents could come out wrong.
  await expect(figures.first()).toHaveText('¥90,071,992,547,528.5')
})

test('figures that can’t be read are never 0, and are there once they can be', async ({
  page,
  pageErrors,
}) => {
  await enterShop(page, await openBusiness(page))
  // A rename makes reads of receipts fail but keeps its rows, so the second rename brings
  // everything back.
  await renameTable(page, 'receipts', 'lost')
  await openScreen(page, 'UnifiedReport')
  await page.getByTestId('unified-report-main-tabs').getByText('财务').click()
  const failures = page.getByText('加载失败，点击重试')
  await expect(failures).toHaveCount(2)
  const noughts = page.getByText('¥0', { exact: true }).filter({ visible: true })
  await expect(noughts).toHaveCount(0)
  // Emptied in place, because the fixture holds this same array; a new array would leave the
  // earlier errors in it.
  pageErrors.splice(0)

  await renameTable(page, 'lost', 'receipts')
  await failures.first().click()
  await expect(noughts).toHaveCount(2)
  // A click needs exactly one match, so this also shows that the first failure has gone after its
  // retry.
  await failures.click()
  await expect(page.getByText('暂无变动记录')).toBeVisible()
})

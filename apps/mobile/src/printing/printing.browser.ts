import { expect, test } from '../../../../tools/browserTest'
import type { PrintedReceipt } from '../../../../tools/virtualPrinter/paper'
import { startVirtualPrinter } from '../../../../tools/virtualPrinter/printer'
import { readCodes } from '../../../../tools/virtualPrinter/readCodes'
import { openScreen, saleOf, storeRows } from '../app/browserTests/insidePage'
import { choosePrinter } from '../app/browserTests/printerSteps'
import { scan } from '../app/browserTests/scan'
import { button, enterShop, openBusiness } from '../app/browserTests/signInSteps'
import { openShopWith } from '../app/browserTests/stockOnServer'

test('a sale comes out of the chosen printer, with the codes of the business', async ({ page }) => {
  const printer = await startVirtualPrinter('58mm')
  const owner = await openBusiness(page)
  await owner.ask('PUT', 'system/print-settings', {
    salesReceiptFooterContact: '北门 128 号',
    showProductBarcode: true,
    wechatQrPayload: 'https://u.wechat.com/abc',
    paymentQrPayload: 'wxp://f2f0abc',
  })
  await enterShop(page, owner)
  const sale = saleOf(owner.user, 'XS1')
  await storeRows(page, sale)

  await choosePrinter(page, printer.port)
  await openScreen(page, 'SalesOrderDetail', { orderId: sale.sales_orders?.[0]?.id })
  await button(page, '打印').dblclick()
  await expect(page.getByText('打印成功')).toBeVisible()
  await page.keyboard.press('Enter')
  await expect(page.getByText('打印成功')).toBeHidden()
  const [receipt, ...others] = await printer.waitForReceipts(1)
  expect(others).toEqual([])
  expect(receipt).toMatchObject({ complete: true, errors: [] })
  const lines = receipt?.items.flatMap((item) => (item.kind === 'line' ? [item] : [])) ?? []
  expect(lines.some(({ wrapped }) => wrapped)).toBe(false)
  expect(lines.map(({ text }) => text)).toEqual(
    expect.arrayContaining(['单号：XS1', '北门 128 号']),
  )
  expect(await readCodes(receipt?.items ?? [])).toEqual([
    'https://u.wechat.com/abc',
    'wxp://f2f0abc',
  ])
  await printer.close()
})

test('who finds the printer switched off hears it, and prints the same sale once it is on', async ({
  page,
  pageErrors,
}) => {
  const printer = await startVirtualPrinter('80mm')
  await openShopWith(page, 'A100')
  await choosePrinter(page, printer.port)
  await button(page, '返回').click()
  await button(page, '销售').click()
  const sell = async () => {
    await page.getByPlaceholder('输入款号搜索...').fill('A100')
    await page.getByText('售价 ¥99').click()
    await button(page, '确认开单').click()
    const text = await page.getByText(/^单据号：/).textContent()
    return String(text?.replace('据', ''))
  }

  const first = await sell()
  await printer.close()
  await button(page, '打印小票').click()
  const failure = page.getByRole('alertdialog')
  await expect(failure).toContainText('打印机暂时无法连接', { timeout: 10_000 })
  const repaired = await startVirtualPrinter('80mm', printer.port)
  await failure.getByRole('button', { name: '重试' }).click()
  await expect(page.getByText('打印成功')).toBeVisible()
  const [receipt] = await repaired.waitForReceipts(1)
  expect(textsOf(receipt)).toContain(first)
  // The next customer doesn't wait until somebody has read that.
  await scan(page, 'A100')
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  await expect(failure).toBeHidden()
  await repaired.close()
  // The browser reports every connection that found no printer.
  pageErrors.length = 0
})

function textsOf(receipt: PrintedReceipt | undefined): readonly string[] {
  return receipt?.items.flatMap((item) => (item.kind === 'line' ? [item.text] : [])) ?? []
}

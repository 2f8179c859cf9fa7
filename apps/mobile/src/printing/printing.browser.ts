import { expect, test } from '../../../../tools/browserTest'
import { startVirtualPrinter } from '../../../../tools/virtualPrinter/printer'
import { readCodes } from '../../../../tools/virtualPrinter/readCodes'
import { button, expectSynced, openBusiness, signIn } from '../app/account/signInSteps'
import { openScreen, saleOf, storeRows } from '../app/insidePage'

test('a sale comes out of the chosen printer, with the codes of the business', async ({ page }) => {
  const printer = await startVirtualPrinter('58mm')
  const owner = await openBusiness(page)
  await owner.ask('PUT', 'system/print-settings', {
    salesReceiptFooterContact: '北门 128 号',
    showProductBarcode: true,
    wechatQrPayload: 'https://u.wechat.com/abc',
    paymentQrPayload: 'wxp://f2f0abc',
  })
  await signIn(page, owner)
  await expectSynced(page)
  const sale = saleOf(owner.user, 'XS1')
  await storeRows(page, sale)

  await openScreen(page, 'PrinterSettings')
  await page.getByLabel('IP 地址').fill('127.0.0.1')
  await page.getByLabel('端口').fill(String(printer.port))
  await button(page, '使用这台打印机').click()
  await expect(page.getByText('已连接')).toBeVisible()

  await openScreen(page, 'SalesOrderDetail', { orderId: sale.sales_orders?.[0]?.id })
  await button(page, '打印').dblclick()
  await expect(page.getByText('打印成功')).toBeVisible()
  const [receipt, ...others] = await printer.waitForReceipts(1)
  expect(others).toEqual([])
  expect(receipt).toMatchObject({ complete: true, errors: [] })
  const lines = receipt?.items.flatMap((item) => (item.kind === 'line' ? [item] : [])) ?? []
  expect(lines.some(({ wrapped }) => wrapped)).toBe(false)
  expect(lines.map(({ text }) => text)).toEqual(
    expect.arrayContaining(['单号：XS1', '北门 128 号']),
  )
  expect(readCodes(receipt?.items ?? [])).toEqual(['https://u.wechat.com/abc', 'wxp://f2f0abc'])
  await printer.close()
})

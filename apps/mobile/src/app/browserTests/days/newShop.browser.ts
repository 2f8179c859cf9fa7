import { expect, test } from '../../../../../../tools/browserTest'
import { startVirtualPrinter } from '../../../../../../tools/virtualPrinter/printer'
import { connectPrinter } from '../printerSteps'
import { button, field, register } from '../signInSteps'

test('who opens a shop today enters a shirt, sells two and hands out the receipt, without being told how', async ({
  page,
}) => {
  await register(page)
  await button(page, '商品').click()
  await page.getByText('添加商品').click()
  await field(page, '款号').fill('K100')
  await field(page, '进价').fill('50')
  await field(page, '售价').fill('99')
  await field(page, '期初库存').fill('10')
  await button(page, '创建商品').click()
  await expect(page.getByText('¥99')).toBeVisible()
  await button(page, '返回').click()

  await button(page, '销售').click()
  await page.getByPlaceholder('输入款号搜索...').fill('k1')
  await page.getByText('售价 ¥99').click()
  await page.getByRole('button', { name: /^增加/ }).click()
  await button(page, '确认开单').click()
  await expect(page.getByRole('dialog')).toContainText('¥198')

  const printer = await startVirtualPrinter('58mm')
  await button(page, '打印小票').click()
  await button(page, '打印机设置').click()
  await connectPrinter(page, printer.port)
  // The next sale may begin.
  await button(page, '返回').click()
  await button(page, '返回').click()
  for (const figure of ['¥198', '2 件']) await expect(page.getByText(figure)).toBeVisible()

  await button(page, '单据').click()
  await page.getByTestId(/^document-center-row-sales/).click()
  await button(page, '打印').click()
  await page.getByRole('alertdialog', { name: '打印成功' }).getByRole('button').click()
  const [receipt] = await printer.waitForReceipts(1)
  expect(receipt).toMatchObject({ complete: true, errors: [] })
  await printer.close()
})

import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../../tools/browserTest'
import {
  startVirtualPrinter,
  type VirtualPrinter,
} from '../../../../../../tools/virtualPrinter/printer'
import { callerOf, makeProduct, makeSku } from '../../../../../server/src/sync/testRows'
import { storeRows } from '../../../app/browserTests/insidePage'
import { choosePrinter } from '../../../app/browserTests/printerSteps'
import { button, enterShop, type Member, openBusiness } from '../../../app/browserTests/signInSteps'

async function storeBelt(page: Page, { user }: Member): Promise<void> {
  const caller = callerOf(user)
  const belt = makeProduct(caller, { code: 'B200', specMode: 'single', costPrice: 40 })
  const sku = makeSku(caller, belt, { sku: 'B200', costPrice: 40 })
  await storeRows(page, { products: [belt], product_skus: [sku] })
}

async function addBelt(page: Page): Promise<void> {
  await page.getByTestId('product-input-bar').fill('b200')
  await page.getByTestId('product-search-results').getByText('B200').click()
}

async function count(page: Page, pieces: number, difference: string): Promise<void> {
  await addBelt(page)
  await page.getByLabel('实际', { exact: true }).fill(String(pieces))
  await button(page, '提交盘点').click()
  await expect(page.getByRole('dialog', { name: '盘点已保存' })).toContainText(difference)
}

/** The number of the document that was just written must be on its slip; the next one begins by itself. */
async function printSlip(page: Page, printer: VirtualPrinter, slips: number): Promise<void> {
  const shown = await page.getByText(/^单据号：/).textContent()
  await button(page, '打印小票').click()
  await page.getByRole('alertdialog').getByRole('button').click()
  const slip = (await printer.waitForReceipts(slips)).at(-1)
  const lines = slip?.items.flatMap((item) => (item.kind === 'line' ? [item.text] : []))
  expect(lines).toContain(shown?.replace('据', ''))
}

test('the books follow what is counted and what goes to another shop', async ({ page }) => {
  const owner = await openBusiness(page)
  await owner.ask('POST', 'system/shops', { name: '南街店' })
  await enterShop(page, owner)
  await storeBelt(page, owner)
  const printer = await startVirtualPrinter('80mm')
  await choosePrinter(page, printer.port)
  await button(page, '返回').click()
  await button(page, '库存盘点').click()
  await count(page, 12, '+12件')
  await button(page, '继续盘点').click()
  await count(page, 10, '-2件')
  await printSlip(page, printer, 1)
  await button(page, '返回').click()

  await button(page, '库存调拨').click()
  await expect(page.getByRole('button', { name: '选择调入门店，当前：南街店' })).toBeVisible()
  await addBelt(page)
  await page.getByLabel('调拨数量').fill('4')
  await button(page, '确认调拨').click()
  await expect(page.getByRole('dialog', { name: '调拨成功' })).toContainText('4件')
  await printSlip(page, printer, 2)
  await button(page, '返回').click()

  await button(page, '库存盘点').click()
  await addBelt(page)
  await expect(page.getByLabel('实际', { exact: true })).toHaveValue('6')
  await button(page, '提交盘点').click()
  await expect(page.getByText('没有需要保存的盘点差异')).toBeVisible()
  // The page would soon look for it again, and report that it is gone.
  await printer.close()
})

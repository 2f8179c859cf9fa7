/*
 * Drives a sale into a full browser storage and out again. The business is prepared on the server,
 * then the page signs in and puts one product in the cart. The storage quota is shrunk and filler
 * sales are written until the database refuses, so the real sale must fail, leave the cart as it
 * was, and succeed after the quota is lifted.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../tools/browserTest'
import { button, expectSynced, openBusiness, signIn } from '../account/signInSteps'
import { readSales, readUser, saleOf, storeRows } from '../insidePage'
import { stock } from '../stockOnServer'

test('a device without room for another sale says so, keeps the cart, and sells once there is room', async ({
  page,
  context,
  pageErrors,
}) => {
  const owner = await openBusiness(page)
  await stock(owner, 'A100', 20)
  await signIn(page, owner)
  await expectSynced(page)
  await button(page, '销售').click()
  await page.getByPlaceholder('输入款号搜索...').fill('A100')
  await page.getByText('售价 ¥99').click()

  const devTools = await context.newCDPSession(page)
  const { origin } = new URL(page.url())
  await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 })
  await fillStorage(page)
  // Counted after the filling, because filler sales that were stored are in the list as well; the
  // one real sale must then add exactly one.
  const stored = await readSales(page)
  await button(page, '确认开单').click()
  await expect(page.getByText('存储空间不足，请删除一些不用的文件或应用后重试')).toBeVisible()
  await button(page, '知道了').click()
  await expect(page.getByText('1款 · 1件')).toBeVisible()

  // Without `quotaSize` the override ends and the browser's ordinary quota applies again.
  await devTools.send('Storage.overrideQuotaForOrigin', { origin })
  await button(page, '确认开单').click()
  await expect(page.getByText('开单成功')).toBeVisible()
  expect(await readSales(page)).toHaveLength(stored.length + 1)
  pageErrors.length = 0
})

/** With remarks of megabytes: the browser has given the file some room beyond its length. */
async function fillStorage(page: Page): Promise<void> {
  const user = await readUser(page)
  const store = (billNo: string) => {
    // Only the sale's own row is taken; its customer, goods and lines are left out.
    const { sales_orders: sales = [] } = saleOf(user, billNo)
    // Each of these characters takes three bytes in UTF-8, so one remark is about 900,000 bytes.
    const remark = '长'.repeat(300_000)
    return storeRows(page, { sales_orders: sales.map((sale) => ({ ...sale, remark })) })
  }
  const fillUp = async () => {
    for (let number = 1; number < 100; number += 1) await store(`XS${number}`)
  }
  // The first refused write ends the loop. Should all 99 fit, nothing is thrown and this
  // expectation fails, so the test can't go on with room left.
  await expect(fillUp()).rejects.toThrow('disk is full')
}

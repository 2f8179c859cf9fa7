import { cp, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { openBrowserProfile } from '../../../../../../tools/browserProfile'
import { expect, test } from '../../../../../../tools/browserTest'
import { pretendToday } from '../../../../../../tools/pretendToday'
import { openScreen, readSales, readUser, saleOf, storeRows } from '../insidePage'
import { isKept, makeDatabaseOlder, readAddressOfCode, releaseAnew } from '../nextRelease'
import { button, enterShop, expectSynced, syncButton, synchronise } from '../signInSteps'
import { openShopWith } from '../stockOnServer'
import { leave } from './shopWork'

test('a device without room for another sale says so, keeps the cart, and sells once there is room', async ({
  page,
  context,
  pageErrors,
}) => {
  await openShopWith(page, 'A100')
  await button(page, '销售').click()
  await addShirt(page)

  const devTools = await context.newCDPSession(page)
  const { origin } = new URL(page.url())
  await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 })
  await fillStorage(page)
  const stored = await readSales(page)
  await button(page, '确认开单').click()
  await expect(page.getByText('存储空间不足，请删除一些不用的文件或应用后重试')).toBeVisible()
  await button(page, '知道了').click()
  await expect(page.getByText('1款 · 1件')).toBeVisible()

  await devTools.send('Storage.overrideQuotaForOrigin', { origin })
  await button(page, '确认开单').click()
  await expect(page.getByText('开单成功')).toBeVisible()
  expect(await readSales(page)).toHaveLength(stored.length + 1)
  pageErrors.length = 0
})

test('a phone whose clock is years off sells like any other, and says that it is', async ({
  page,
}) => {
  await openShopWith(page, 'A100')
  await pretendToday(page, new Date(2019, 5, 1, 12))
  // With the next synchronisation, whoever asked for it.
  const warning = page.getByRole('alertdialog')
  await expect(async () => {
    if (await warning.isHidden()) await syncButton(page, '数据已同步').click({ timeout: 1_000 })
    await expect(warning).toContainText('设备的时间是 2019-06-01 12:', { timeout: 1_000 })
  }).toPass()
  await button(page, '知道了').click()
  const pushed = page.waitForResponse(/sync\/push/)
  await sellOne(page)
  expect(await (await pushed).json()).toMatchObject({ data: { conflicts: [] } })
})

test("after yesterday's backup is put back on the server, today's sales are on every device again", async ({
  ownServer: { folder, dataFolder, start, stop },
}) => {
  const backup = join(folder, 'backup')
  const till = await openBrowserProfile((await start()).url)
  const counter = await till.openPage()
  const owner = await openShopWith(counter, 'A100')
  await stop()
  await cp(dataFolder, backup, { recursive: true })

  await start()
  const pushed = counter.waitForResponse(/sync\/push/)
  await sellOne(counter)
  await pushed
  const sold = await readSales(counter)
  await stop()
  await rm(dataFolder, { recursive: true })
  await rename(backup, dataFolder)

  await start()
  const pushedAgain = counter.waitForResponse(/sync\/push/)
  await leave(counter)
  await synchronise(counter)
  await pushedAgain
  await till.forgetUser()
  const office = await till.openPage()
  await enterShop(office, owner)
  expect(await readSales(office)).toEqual(sold)
  await till.close()
})

test('a new version that comes in the middle of the work goes on with the open cart and the unsent sale', async ({
  ownServer: { folder, start, stop },
}) => {
  const webRoot = join(folder, 'web')
  await cp(process.env.CORVANE_WEB_ROOT ?? '', webRoot, { recursive: true })
  const { url } = await start({ webRoot })
  const till = await openBrowserProfile(url, { serviceWorkers: 'allow' })
  const counter = await till.openPage()
  await openShopWith(counter, 'A100')
  await counter.waitForFunction(() => navigator.serviceWorker.controller !== null)
  const oldCode = await readAddressOfCode(counter)
  await till.context.route('**/sync/push', (route) => route.abort())
  await sellOne(counter)
  await button(counter, '再来一单').click()
  await addShirt(counter)
  await stop()

  await releaseAnew(webRoot)
  await start({ webRoot })
  const second = await till.openPage()
  await expect(second.getByText('另一个标签页正在使用数据')).toBeVisible()
  await expect.poll(() => isKept(second, oldCode), { timeout: 30_000 }).toBe(false)
  const devTools = await till.context.newCDPSession(second)
  await devTools.send('Network.clearBrowserCache')
  await second.close()
  // Nobody had opened this screen before.
  await openScreen(counter, 'Customers')
  await expect(button(counter, '散户 已结清 ¥0')).toBeVisible()

  await makeDatabaseOlder(counter)
  await till.context.unroute('**/sync/push')
  const pushed = counter.waitForResponse(/sync\/push/)
  await counter.reload()
  const newCode = await readAddressOfCode(counter)
  expect([newCode === oldCode, await isKept(counter, newCode)]).toEqual([false, true])
  expect(await (await pushed).json()).toMatchObject({ data: { conflicts: [], heldIds: {} } })
  await expectSynced(counter)
  await button(counter, '销售').click()
  await expect(counter.getByText('1款 · 1件')).toBeVisible()
  await button(counter, '确认开单').click()
  await expect(counter.getByText('开单成功')).toBeVisible()
  await button(counter, '再来一单').click()
  // There is one such shirt again.
  await addShirt(counter)
  await till.close()
})

async function sellOne(page: Page): Promise<void> {
  await button(page, '销售').click()
  await addShirt(page)
  await button(page, '确认开单').click()
  await expect(page.getByText('开单成功')).toBeVisible()
}

async function addShirt(page: Page): Promise<void> {
  await page.getByPlaceholder('输入款号搜索...').fill('A100')
  await page.getByText('售价 ¥99').click()
}

/** With remarks of megabytes: the browser has given the file some room beyond its length. */
async function fillStorage(page: Page): Promise<void> {
  const user = await readUser(page)
  const store = (billNo: string) => {
    const { sales_orders: sales = [] } = saleOf(user, billNo)
    const remark = '长'.repeat(300_000)
    return storeRows(page, { sales_orders: sales.map((sale) => ({ ...sale, remark })) })
  }
  const fillUp = async () => {
    for (let number = 1; number < 100; number += 1) await store(`XS${number}`)
  }
  await expect(fillUp()).rejects.toThrow('disk is full')
}

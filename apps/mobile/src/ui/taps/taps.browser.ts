import { expect, type Locator, type Page } from '@playwright/test'
import { openBrowserProfile } from '../../../../../tools/browserProfile'
import { test } from '../../../../../tools/browserTest'
import { readSales } from '../../app/browserTests/insidePage'
import { button } from '../../app/browserTests/signInSteps'
import { openShopWith } from '../../app/browserTests/stockOnServer'

/** A finger that is quicker than the eye, once it has come to the spot. */
async function tapFast(page: Page, spot: Locator, times = 2): Promise<void> {
  await page.waitForTimeout(600)
  await expect(spot).toBeEnabled()
  const box = await spot.boundingBox()
  if (!box) throw new Error('The spot is out of sight')
  const { x, y, width, height } = box
  for (let tap = 0; tap < times; tap++) {
    await page.touchscreen.tap(x + width / 2 + 3 * tap, y + height / 2)
    await page.waitForTimeout(150)
  }
}

/** Taps, and taps again while a slow device still works at the answer: longer than anybody would need to react. */
async function tapWhileItWorks(page: Page, spot: Locator): Promise<void> {
  await page.waitForTimeout(600)
  await expect(spot).toBeEnabled()
  const box = await spot.boundingBox()
  if (!box) throw new Error('The spot is out of sight')
  const tap = () => page.touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2)
  await page.evaluate(() => {
    const work = () => {
      const end = performance.now() + 1_000
      while (performance.now() < end);
    }
    window.addEventListener('click', work, { capture: true, once: true })
  })
  const first = tap()
  await page.waitForTimeout(700)
  await Promise.all([first, tap()])
}

test('quick taps count for what lay under the finger, not for what has just appeared there', async ({
  app,
}) => {
  const phone = await openBrowserProfile(app.url, { hasTouch: true })
  const page = await phone.openPage()
  await openShopWith(page, 'A100')
  await button(page, '销售').click()
  await button(page, '选多款').click()
  // The first one turns it into − 1 +.
  await tapFast(page, button(page, '选择 A100'), 3)
  await expect(page.getByText('1款 3件')).toBeVisible()

  // 确认开单 comes to lie there.
  await tapFast(page, button(page, '选好了'))
  await expect(page.getByText('1款 · 3件')).toBeVisible()
  expect(await readSales(page)).toEqual([])

  // The message would close at a tap beside it.
  await tapFast(page, button(page, '确认开单'))
  await expect(page.getByText('开单成功')).toBeVisible()
  await page.waitForTimeout(500)
  await expect(page.getByText('开单成功')).toBeVisible()
  expect(await readSales(page)).toHaveLength(1)
  await phone.close()
})

test('nobody has read what a slow device has only just drawn under the finger', async ({ app }) => {
  const phone = await openBrowserProfile(app.url, { hasTouch: true })
  const page = await phone.openPage()
  await openShopWith(page, 'A100')
  await button(page, '销售').click()
  await button(page, '选多款').click()
  await tapFast(page, button(page, '选择 A100'), 1)
  await tapWhileItWorks(page, button(page, '选好了'))
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  expect(await readSales(page)).toEqual([])

  await tapWhileItWorks(page, button(page, '确认开单'))
  await expect(page.getByText('开单成功')).toBeVisible()
  await page.waitForTimeout(500)
  await expect(page.getByText('开单成功')).toBeVisible()
  expect(await readSales(page)).toHaveLength(1)
  await phone.close()
})

import { expect, test } from '../../../../../tools/browserTest'
import { expectSynced, hire, openBusiness, signIn } from '../account/signInSteps'
import { openInside, readSales, sell } from '../insidePage'

test("a shop that opens without a network sells, and the sale reaches a colleague's device by itself", async ({
  page,
  context,
  browser,
  app,
  pageErrors,
}) => {
  const owner = await openBusiness(page)
  const clerk = await hire(page, owner)
  await openInside(page)
  await signIn(page, clerk)
  await expectSynced(page)
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null)
  await context.setOffline(true)
  await page.reload()
  await expect(page.getByText('当前离线')).toBeVisible()
  await sell(page, 'XS1')

  const colleague = await browser.newContext({ baseURL: app.url })
  const elsewhere = await colleague.newPage()
  await elsewhere.goto('/')
  await openInside(elsewhere)
  await signIn(elsewhere, owner)
  await expectSynced(elsewhere)
  await context.setOffline(false)
  // Sooner than the clock of either device would have it.
  await expect.poll(() => readSales(elsewhere), { timeout: 15_000 }).toEqual(['XS1'])
  await colleague.close()
  // The browser reports every request that found no network.
  pageErrors.length = 0
})

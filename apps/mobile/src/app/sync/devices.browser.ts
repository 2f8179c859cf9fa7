import { expect, test } from '../../../../../tools/browserTest'
import { readSales, sell } from '../browserTests/insidePage'
import { openTill } from '../browserTests/openTill'
import { enterShop, hire, openBusiness, syncButton } from '../browserTests/signInSteps'

test("a shop that opens without a network sells, and the sale reaches a colleague's device by itself", async ({
  page,
  app,
}) => {
  const owner = await openBusiness(page)
  const clerk = await hire(page, owner)
  const { profile: till, page: counter } = await openTill(app.url, clerk)
  await till.context.setOffline(true)
  await counter.reload()
  await expect(syncButton(counter, '当前离线')).toBeVisible()
  await sell(counter, 'XS1')

  await enterShop(page, owner)
  // A shorter loss of the network waits for the next regular synchronisation.
  await page.waitForTimeout(3_000)
  await till.context.setOffline(false)
  // Sooner than the clock of either device would have it.
  await expect.poll(() => readSales(page), { timeout: 15_000 }).toEqual(['XS1'])
  await till.close()
})

test('what the last visit left unsent goes out as soon as the application is opened again', async ({
  page,
}) => {
  await enterShop(page, await openBusiness(page))
  await sell(page, 'XS1')
  const asked = page.waitForRequest(/sync\/pull/)
  const sent = page.waitForRequest(/sync\/push/)
  await page.reload()
  expect((await asked).postDataJSON()).toMatchObject({ reason: 'post_startup' })
  expect((await sent).postData()).toContain('XS1')
})

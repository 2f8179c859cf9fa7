/*
 * Plays a trading day on an office page and two tills with browser profiles of their own, one of
 * which loses its network while it sells. The helpers below each begin at the home and return to
 * it, so sales, a return and a purchase can follow one another in any order. At the end the
 * devices synchronise in turn, and each must show the same totals, customer balance and supplier
 * balance.
 */
import type { Page } from '@playwright/test'
import { type BrowserProfile, openBrowserProfile } from '../../../../../tools/browserProfile'
import { COMPUTER, expect, test } from '../../../../../tools/browserTest'
import { makeCaller, makeRow, pushOf } from '../../../../server/src/sync/testRows'
import {
  type Account,
  button,
  expectHome,
  expectSynced,
  hire,
  openBusiness,
  signIn,
  syncButton,
} from '../account/signInSteps'
import { openScreen } from '../insidePage'
import { stock } from '../stockOnServer'

test('in the evening three devices tell the same of a day that one of them spent without a network', async ({
  page: office,
  app,
}) => {
  await office.setViewportSize(COMPUTER)
  const owner = await openBusiness(office)
  await stock(owner, 'A100', 20)
  const { id: userId, tenantId, shopId } = owner.user
  // The purchase later finds this supplier by its name, so the row is pushed before the office
  // signs in and fetches its records.
  const supplier = makeRow(makeCaller({ userId, tenantId, shopId }), { name: '王记服饰' })
  await owner.ask('POST', 'sync/push', pushOf({ suppliers: [supplier] }))
  // Each till gets a clerk of its own, hired through the owner's requests to the server; the
  // office page need not be signed in for that.
  const counter = await openTill(app.url, await hire(office, owner))
  const market = await openTill(app.url, await hire(office, owner))
  await signIn(office, owner)
  await expectSynced(office)

  await market.profile.context.setOffline(true)
  await sell(counter.page, { customer: '王芳', pieces: 2 })
  await sell(market.page, { pieces: 3 })
  await takeBack(counter.page)
  await buy(office)
  await sell(counter.page, { pieces: 1 })
  await market.profile.context.setOffline(false)

  // The devices take turns, so in the first round an early one can't hear of sales that a later
  // one has yet to send.
  const devices = [market.page, counter.page, office]
  // The second time they hear what the others have sent.
  for (const device of [...devices, ...devices]) await synchronise(device)
  for (const device of devices) {
    // Sold are 2 + 3 + 1 pieces less 1 taken back, so 5, at 99 each: 495. Stock is 20 - 6 + 1 + 10
    // bought = 25.
    for (const figure of ['¥495', '5 件', '25']) {
      await expect(device.getByText(figure, { exact: true })).toBeVisible()
    }
    // The home's figures are read first, since this screen opens on top of it.
    await openScreen(device, 'Customers')
    // Only the first sale names the customer: 2 × 99 = 198.
    await expect(device.getByRole('button', { name: /王芳.*¥198/ })).toBeVisible()
    await openScreen(device, 'Suppliers')
    // 10 pieces bought at 40 each.
    await expect(device.getByRole('button', { name: /王记服饰.*¥400/ })).toBeVisible()
  }
  await counter.profile.close()
  await market.profile.close()
})

/**
 * Whoever opens a till closes its profile, which the page belongs to.
 */
interface Till {
  readonly profile: BrowserProfile
  readonly page: Page
}

/**
 * Resolves only when the records are there and a service worker controls the page, so the caller
 * may cut the network straight away.
 */
async function openTill(url: string, clerk: Account): Promise<Till> {
  const profile = await openBrowserProfile(url, { serviceWorkers: 'allow' })
  const page = await profile.context.newPage()
  await page.goto('/')
  await signIn(page, clerk)
  await expectSynced(page)
  // All code is on the device then.
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null)
  return { profile, page }
}

interface Sale {
  readonly pieces: number
  readonly customer?: string
}

/**
 * Without a customer that step is skipped and the sale goes through unnamed.
 */
async function sell(page: Page, { pieces, customer }: Sale): Promise<void> {
  await button(page, '销售').click()
  if (customer) {
    await page.getByRole('button', { name: /^选择客户/ }).click()
    await page.getByText(customer).click()
  }
  await addShirts(page, pieces)
  await button(page, '确认开单').click()
  await leave(page)
}

async function takeBack(page: Page): Promise<void> {
  await button(page, '销售退换货').click()
  await addShirts(page, 1)
  await button(page, '确认提交').click()
  await leave(page)
}

async function buy(page: Page): Promise<void> {
  await button(page, '进货').click()
  await page.getByText('王记服饰').click()
  await addShirts(page, 10)
  await page.getByRole('textbox', { name: '单价' }).fill('40')
  await button(page, '确认进货').click()
  await leave(page)
}

async function addShirts(page: Page, pieces: number): Promise<void> {
  // Typed in small letters, while the button sought next has exactly the name "A100": the search
  // has to disregard case.
  await page.getByPlaceholder(/款号/).last().fill('a100')
  await button(page, 'A100').click()
  await page.getByRole('textbox', { name: '数量' }).fill(String(pieces))
}

/** From the message that all went well. */
async function leave(page: Page): Promise<void> {
  // The message offers another round first; going back from the fresh form leads home, where the
  // next helper looks for its button.
  await button(page, '再来一单').click()
  await button(page, '返回').click()
  await expectHome(page)
}

async function synchronise(page: Page): Promise<void> {
  await syncButton(page, '数据已同步').click()
  await expectSynced(page)
}

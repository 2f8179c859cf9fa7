/*
 * Stores sales without pause in a real browser and interrupts them by a reload, a closed tab and a
 * killed browser. After each interruption the page is opened again and the rows are counted: no
 * sale known to be stored may be missing, and none may lack its line. The profile folder carries
 * the data from one browser to the next.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BrowserContext, Page } from '@playwright/test'
import { launchBrowserProfile } from '../../../../../tools/browserProfile'
import { expect, test } from '../../../../../tools/browserTest'
import { find } from '../browserTests/insidePage'

test('every stored sale is there, and whole, after a reload, a closed tab and a killed browser', async ({
  app,
}) => {
  const folder = await mkdtemp(join(tmpdir(), 'corvane-reopening-'))
  let device = await launchBrowserProfile(folder, app.url)
  let page = await device.newPage()
  await page.goto('/')

  let stored = await sellForAWhile(page)
  await page.reload()
  await expectWholeSales(page, stored)

  stored = await sellForAWhile(page)
  await page.close()
  page = await device.newPage()
  await page.goto('/')
  await expectWholeSales(page, stored)

  stored = await sellForAWhile(page)
  await kill(device)
  device = await launchBrowserProfile(folder, app.url)
  page = await device.newPage()
  await page.goto('/')
  await expectWholeSales(page, stored)

  await device.close()
  await rm(folder, { recursive: true })
})

/**
 * How many further sales have to be stored before an interruption, so that it falls into steady
 * writing.
 */
const SALES = 30

/** Answers how many are stored by then; the next are on their way. */
async function sellForAWhile(page: Page): Promise<number> {
  const instance = await openedDatabase(page)
  // A handle leaves the counter in the page, where the loop goes on raising it and later reads see
  // the new value.
  const sales = await instance.evaluateHandle(async ({ getDatabase }) => {
    const database = getDatabase()
    const orders = database.get('sales_orders')
    const lines = database.get('sales_order_details')
    const counter = { stored: await orders.query().fetchCount() }
    const sellOn = async () => {
      for (;;) {
        // The order and its line go into one batch, which is what lets the counts be compared
        // afterwards.
        const sale = [orders, lines].map((rows) => rows.prepareCreateFromDirtyRaw({}))
        await database.write(() => database.batch(sale))
        counter.stored += 1
      }
    }
    // Not awaited, since the loop never ends by itself; it stops when the page goes.
    void sellOn()
    return counter
  })
  const first = await sales.evaluate(({ stored }) => stored)
  await expect.poll(() => sales.evaluate(({ stored }) => stored)).toBeGreaterThan(first + SALES)
  return sales.evaluate(({ stored }) => stored)
}

async function expectWholeSales(page: Page, stored: number): Promise<void> {
  const instance = await openedDatabase(page)
  const [orders = 0, lines] = await instance.evaluate(({ getDatabase }) =>
    Promise.all(
      ['sales_orders', 'sales_order_details'].map((table) =>
        getDatabase().get(table).query().fetchCount(),
      ),
    ),
  )
  // More may be there than counted, as a sale can be stored after the last look at the counter.
  expect(orders).toBeGreaterThanOrEqual(stored)
  expect(lines).toBe(orders)
}

async function openedDatabase(page: Page) {
  await expect(page.getByText('密码登录')).toBeVisible()
  return find<typeof import('../../database/instance')>(page, 'getDatabase')
}

/** As a system does that has run out of memory. */
async function kill(device: BrowserContext): Promise<void> {
  const devTools = await device.browser()?.newBrowserCDPSession()
  const { processInfo = [] } = (await devTools?.send('SystemInfo.getProcessInfo')) ?? {}
  // Listens before the kill, or the event could pass unheard.
  const closed = device.waitForEvent('close')
  for (const { id } of processInfo) process.kill(id, 'SIGKILL')
  await closed
}

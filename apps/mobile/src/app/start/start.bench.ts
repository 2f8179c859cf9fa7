import type { Page } from '@playwright/test'
import type { Measurement } from '../../../../../tools/bench'
import { measureApplication } from '../../../../../tools/benchBrowser'
import { seed } from '../../../../server/src/seeds/seed'
import { DEMO_PHONES } from '../../../../server/src/seeds/staff'
import { type Account, enterAccount, openBusiness, pressSignIn } from '../browserTests/signInSteps'

const STARTS = 5

/** How long the shopkeeper looks at something else than the shop. */
export async function measure(): Promise<readonly Measurement[]> {
  return [...(await measureNewShop()), await measureDemoShop()]
}

function measureNewShop(): Promise<readonly Measurement[]> {
  return measureApplication(async (openPage) => {
    const page = await openPage()
    const code = await measureCode(page)
    const account = await openBusiness(page)
    const firstSync = await timeSignIn(page, account)
    const starts: number[] = []
    for (let start = 0; start < STARTS; start += 1) {
      starts.push(
        await timeOf(async () => {
          await page.goto('/')
          await waitUntilSynced(page)
        }),
      )
    }
    const median = starts.sort((a, b) => a - b)[Math.floor(STARTS / 2)] ?? Number.NaN
    return [
      { what: 'KB of code for the first screen', value: code / 1000, wanted: 1_200 },
      { what: 'ms from signing in to a new shop', value: firstSync, wanted: 1_000 },
      { what: 'ms from opening the page to the shop', value: median, wanted: 3_000 },
    ]
  })
}

/** Three months of trade, on a new device. */
function measureDemoShop(): Promise<Measurement> {
  let password = ''
  return measureApplication(
    async (openPage) => {
      const page = await openPage()
      const firstSync = await timeSignIn(page, { phone: DEMO_PHONES.owner, password })
      return { what: 'ms from signing in to the demo shop', value: firstSync, wanted: 15_000 }
    },
    async (place) => {
      const greeting = await seed({ ...place, isAnew: false })
      password = /password (\S+)/.exec(greeting)?.[1] ?? ''
    },
  )
}

/** From the press on the button, once all is typed. */
async function timeSignIn(page: Page, account: Account): Promise<number> {
  await enterAccount(page, account)
  return timeOf(async () => {
    await pressSignIn(page)
    await waitUntilSynced(page)
  })
}

/** Looks at every frame, where locators look again after pauses of up to half a second. */
async function waitUntilSynced(page: Page): Promise<void> {
  await page.waitForFunction(() => document.querySelector('[aria-label="云同步，数据已同步"]'))
}

/** As it travels to a device that has none of it yet. What is fetched once the screen stands keeps nobody waiting. */
async function measureCode(page: Page): Promise<number> {
  const addresses = new Set<string>()
  page.on('request', (request) => addresses.add(request.url()))
  await page.addInitScript(() => {
    const watch = new MutationObserver(() => {
      if (!document.body?.textContent?.includes('密码登录')) return
      performance.mark('first screen')
      watch.disconnect()
    })
    watch.observe(document, { childList: true, subtree: true })
  })
  // The network is never idle: the page goes on asking whether its server answers.
  const codeOfShop = page.waitForEvent('requestfinished', (request) =>
    request.url().includes('MainNavigator'),
  )
  await page.reload()
  await page.getByText('密码登录').waitFor()
  await codeOfShop
  const later = await page.evaluate(() => {
    const [stands] = performance.getEntriesByName('first screen')
    const fetched = performance.getEntriesByType('resource')
    return fetched
      .filter((file) => stands && file.startTime > stands.startTime)
      .map((file) => file.name)
  })
  const headers = { 'accept-encoding': 'br' }
  const files = [...addresses].filter(
    (address) => /_expo|assets/.test(address) && !later.includes(address),
  )
  const answers = await Promise.all(files.map((file) => page.request.head(file, { headers })))
  return answers.reduce((size, answer) => size + Number(answer.headers()['content-length']), 0)
}

async function timeOf(work: () => Promise<void>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

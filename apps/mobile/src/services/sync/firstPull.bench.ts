import type { Page } from '@playwright/test'
import type { Measurement } from '../../../../../tools/bench'
import { measureInPages } from '../../../../../tools/benchBrowser'
import { putBigShopOnServer } from './bigShopOnServer'
import type { NewDevice, PullSpeed } from './pullSpeed'

/** They bring 100,000 rows. */
const PRODUCTS = 1500

/** On the real server, without a network that slows it down. */
export async function measure(): Promise<readonly Measurement[]> {
  let sessionToken = ''
  return measureInPages(
    (openPage) => measurePulls(openPage, sessionToken),
    async (place) => {
      sessionToken = await putBigShopOnServer(place, PRODUCTS)
    },
  )
}

async function measurePulls(
  openPage: () => Promise<Page>,
  sessionToken: string,
): Promise<readonly Measurement[]> {
  const whole = await pullIn(await openPage(), { databaseName: 'whole', sessionToken })

  const device = { databaseName: 'closed-halfway', sessionToken, wantedRows: whole.rows / 2 }
  const closedPage = await openPage()
  await closedPage.evaluate((it) => globalThis.corvaneBenchmarks.beginFirstPull(it), device)
  await closedPage.close()
  const rest = await pullIn(await openPage(), device)

  return [
    {
      what: 'seconds for a first synchronisation in a browser',
      value: whole.seconds,
      wanted: 60,
      details: `${whole.rows} rows on ${whole.requests} pages`,
    },
    { what: 'seconds without a sign of progress', value: whole.silence, wanted: 5 },
    { what: 'requests of the next one, when idle', value: whole.idle.requests, wanted: 1 },
    { what: 'rows that it writes', value: whole.idle.writtenRows, wanted: 0 },
    {
      what: 'pages that still come after the tab was closed halfway',
      value: rest.requests,
      wanted: whole.requests / 2 + 1,
      details: `${rest.rows} rows in the end`,
    },
    { what: 'indexes missing after that', value: rest.missingIndexes, wanted: 0 },
  ]
}

async function pullIn(page: Page, device: NewDevice): Promise<PullSpeed> {
  const speed = await page.evaluate((it) => globalThis.corvaneBenchmarks.firstPull(it), device)
  await page.close()
  return speed
}

/*
 * Measures in a browser how the product list copes with a large catalogue. It enters a shop, fills
 * the local database, opens the list, and then scrolls and searches on the same page. The order
 * matters: the products are written before the list is opened, and the search is timed on the list
 * that the scrolling has left behind.
 */
import type { Page } from '@playwright/test'
import type { Measurement } from '../../../../../tools/bench'
import { measureApplication } from '../../../../../tools/benchBrowser'
import { timeKeyPresses } from '../../../../../tools/keyPresses'
import { keepModulesWithinReach } from '../../../../../tools/modulesWithinReach'
import { find } from '../../app/browserTests/insidePage'
import { button, enterShop, openBusiness } from '../../app/browserTests/signInSteps'

const PRODUCTS = 20_000
const FRAMES = 1_000

/** The catalogue of a big shop under a quick thumb, and a search in it. */
export function measure(): Promise<readonly Measurement[]> {
  return measureApplication(async (openPage) => {
    const page = await openPage()
    await keepModulesWithinReach(page.context())
    await page.setViewportSize({ width: 390, height: 844 })
    await page.reload()
    await enterShop(page, await openBusiness(page))
    await fillCatalogue(page)
    await button(page, '商品').click()
    return [await measureScroll(page), await measureSearch(page)]
  })
}

/** Copies of the product that every business begins with. */
async function fillCatalogue(page: Page): Promise<void> {
  const instance = await find<typeof import('../../database/instance')>(page, 'getDatabase')
  // The function runs inside the page and can't see this module's constants, so PRODUCTS is handed
  // in as `count`.
  await instance.evaluate(async ({ getDatabase }, count) => {
    const { adapter, schema } = getDatabase()
    // These are SQL expressions and not values. For n = 7 the code becomes K7, and the ids get the
    // ending -7, which keeps them unique. A column without an entry here is copied as it stands.
    const copied = {
      id: "id || '-' || n",
      business_id: "business_id || '-' || n",
      code: "'K' || n",
    }
    const columns = Object.keys(schema.tables.products?.columns ?? {})
    const names = ['id', '_status', '_changed', ...columns]
    const values = names.map((name) =>
      name in copied ? copied[name as keyof typeof copied] : name,
    )
    // The join pairs each product in the table with each number, so one product to begin with
    // yields 20,000 copies beside itself. The column lists turn into text with commas between the
    // names.
    const sqlString = `
      with recursive numbers(n) as (select 1 union all select n + 1 from numbers where n < ${count})
      insert into products (${names}) select ${values} from products, numbers`
    await adapter.unsafeExecute({ sqlString })
  }, PRODUCTS)
}

async function measureScroll(page: Page): Promise<Measurement> {
  const row = page.getByRole('listitem').first()
  const { blank, passed } = await row.evaluate(async (first, frames) => {
    let list = first.parentElement
    // Climbs from the row to the nearest ancestor whose content is taller than itself; a
    // difference of one pixel doesn't count as scrolling.
    while (list && list.scrollHeight <= list.clientHeight + 1) list = list.parentElement
    if (!list) throw new Error('The list does not scroll')
    let blank = 0
    for (let frame = 0; frame < frames; frame++) {
      // At 80 pixels a frame, 1,000 frames cover at most 80,000 pixels. Waiting for a frame after
      // each step gives the list its chance to draw.
      list.scrollTop += 80
      await new Promise(requestAnimationFrame)
      // Two points, as one of them may lie between two rows.
      const isDrawn = [500, 516].some((top) =>
        document.elementFromPoint(200, top)?.closest('[role=listitem]'),
      )
      if (!isDrawn) blank += 1
    }
    // An estimate, as it divides the way by the height of a single row: 80,000 pixels at 160 each
    // would be 500 products.
    return { blank, passed: Math.round(list.scrollTop / first.clientHeight) }
  }, FRAMES)
  return {
    what: `frames without a row, of ${FRAMES} on the way through ${PRODUCTS} products`,
    value: blank,
    wanted: 0,
    details: `${passed} products went by`,
  }
}

/** From the press of a key to the picture that shows it, while earlier ones are searched for. */
async function measureSearch(page: Page): Promise<Measurement> {
  await page.getByPlaceholder('输入款号名称...').click()
  // Taking the last entry relies on the times coming in rising order. If there are none, the value
  // is NaN.
  const slowest = (await timeKeyPresses(page, 'K12345')).at(-1) ?? Number.NaN
  return { what: 'the slowest key of a search, ms', value: slowest, wanted: 100 }
}

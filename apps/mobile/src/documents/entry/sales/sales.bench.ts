import type { Page } from '@playwright/test'
import type { Measurement } from '../../../../../../tools/bench'
import { measureApplication } from '../../../../../../tools/benchBrowser'
import { seed } from '../../../../../server/src/seeds/seed'
import { DEMO_PHONES } from '../../../../../server/src/seeds/staff'
import { button, expectSynced, signIn } from '../../../app/account/signInSteps'

const SALES = 7

/** In a shop with three months of trade: what the customer at the counter waits for. */
export async function measure(): Promise<readonly Measurement[]> {
  let password = ''
  return measureApplication(
    async (openPage) => {
      const page = await openPage()
      await signIn(page, { phone: DEMO_PHONES.owner, password })
      await expectSynced(page)
      await button(page, '销售').click()
      const waits: number[] = []
      for (let sale = 0; sale < SALES; sale += 1) {
        await page.getByPlaceholder('输入款号搜索...').fill('1')
        await page
          .getByText(/^售价 ¥/)
          .first()
          .click()
        await page.getByRole('button', { name: /^增加/ }).last().click()
        waits.push(await timeSale(page))
        await button(page, '再来一单').click()
      }
      const median = waits.sort((a, b) => a - b)[Math.floor(SALES / 2)] ?? Number.NaN
      return [{ what: 'ms from the last tap to the finished order', value: median, wanted: 300 }]
    },
    async (place) => {
      const greeting = await seed({ ...place, isAnew: false })
      password = /password (\S+)/.exec(greeting)?.[1] ?? ''
    },
  )
}

/** Goods that the books don't have take one more tap. */
async function timeSale(page: Page): Promise<number> {
  let start = performance.now()
  await button(page, '确认开单').click()
  await page.getByRole('button', { name: /^(继续提交|再来一单)$/ }).waitFor()
  if (await button(page, '继续提交').isVisible()) {
    start = performance.now()
    await button(page, '继续提交').click()
    await button(page, '再来一单').waitFor()
  }
  return performance.now() - start
}

import type { Page } from '@playwright/test'
import type { Measurement } from '../../../../../../tools/bench'
import { measureApplication } from '../../../../../../tools/benchBrowser'
import { seed } from '../../../../../server/src/seeds/seed'
import { DEMO_PHONES } from '../../../../../server/src/seeds/staff'
import { button, expectSynced, signIn } from '../../../app/browserTests/signInSteps'
import { median } from '../../../database/bigShop/compare'

/** Three months of trade, on a machine that may have other work. */
const FIRST_SYNC_MS = 300_000
const SALES = 7
const SENTENCES = 9

/** In a shop with three months of trade: what the customer at the counter waits for. */
export async function measure(): Promise<readonly Measurement[]> {
  let password = ''
  return measureApplication(
    async (openPage) => {
      const page = await openPage()
      await signIn(page, { phone: DEMO_PHONES.owner, password })
      await expectSynced(page, FIRST_SYNC_MS)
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
      const sentences: number[] = []
      for (let pieces = 1; pieces <= SENTENCES; pieces += 1) {
        const said = pieces === 1 ? 'K777一件' : '再加一件K777'
        sentences.push(await timeSentence(page, said, `1款 · ${pieces}件`))
      }
      return [
        { what: 'ms from the last tap to the finished order', value: median(waits), wanted: 300 },
        {
          what: 'ms from the end of a sentence to the changed line',
          value: median(sentences),
          wanted: 300,
          details: sentences.map(Math.round).join(' '),
        },
      ]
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

/** With the rules that come with the server; how long a language model thinks is its own affair. */
async function timeSentence(page: Page, sentence: string, outcome: string): Promise<number> {
  await button(page, '销售助手').click()
  await page.getByLabel('指令').fill(sentence)
  const start = performance.now()
  await page.keyboard.press('Enter')
  await page.getByText(outcome).waitFor()
  return performance.now() - start
}

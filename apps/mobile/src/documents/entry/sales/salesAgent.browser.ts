import { expect, test } from '../../../../../../tools/browserTest'
import { choose, say } from '../../../app/browserTests/assistantSteps'
import { readSales } from '../../../app/browserTests/insidePage'
import { button, expectSynced, openBusiness, signIn } from '../../../app/browserTests/signInSteps'
import { stock } from '../../../app/browserTests/stockOnServer'
import { hearAlways } from '../../../voice/pretendSpeech'

test('a sentence fills the sale, asks where it is unclear, and leaves selling to the clerk', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  await stock(owner, 'A100', 20)
  await signIn(page, owner)
  await expectSynced(page)
  await button(page, '销售').click()

  await say(page, '销售助手', 'A100两件，全部便宜五块，备注写加急')
  await choose(page, 'A100')
  await expect(page.getByText('1款 · 2件')).toBeVisible()
  await expect(page.getByText('¥188').first()).toBeVisible()

  await say(page, '销售助手', '第一行改成五件')
  await expect(page.getByText('1款 · 5件')).toBeVisible()
  await say(page, '销售助手', '保存')
  await expect(page.getByText('请您自己点保存')).toBeVisible()
  expect(await readSales(page)).toEqual([])
})

test('a line that is changed in words comes into sight', async ({ page }) => {
  await signIn(page, await openBusiness(page))
  await expectSynced(page)
  await button(page, '销售').click()
  for (const code of ['K701', 'K702', 'K703', 'K704', 'K705', 'K706']) {
    await say(page, '销售助手', `${code}两件八十`)
    await expect(page.getByText(code, { exact: true })).toBeInViewport()
  }
  const firstLine = page.getByText('K701', { exact: true })
  await expect(firstLine).not.toBeInViewport()
  await say(page, '销售助手', '第一行改成五件')
  await expect(firstLine).toBeInViewport()
})

test('the assistant listens while its button is held', async ({ page }) => {
  await signIn(page, await openBusiness(page))
  await expectSynced(page)
  await hearAlways(page, 'K777两件八十')
  await button(page, '销售').click()
  await button(page, '销售助手').hover()
  await page.mouse.down()
  await expect(page.getByText('正在为“销售助手”输入')).toBeVisible()
  await page.mouse.up()
  await expect(page.getByText('1款 · 2件')).toBeVisible()
  await expect(page.getByText('¥160').first()).toBeVisible()
})

/*
 * Speaks into the search, quantity and price fields of one sale and checks what each makes of the
 * words, with the browser's recogniser replaced by set phrases.
 */
import { expect, test } from '../../../../../tools/browserTest'
import { button } from '../../app/browserTests/signInSteps'
import { openShopWith } from '../../app/browserTests/stockOnServer'
import { hearAlways, speakInto } from '../pretendSpeech'

test('a field that a finger rests on takes what is said, the way that it needs it', async ({
  page,
}) => {
  await openShopWith(page, 'A100')
  await hearAlways(page, 'A一百。')
  await button(page, '销售').click()
  const search = page.getByPlaceholder('输入款号搜索...')
  await speakInto(page, search)
  await expect(search).toHaveValue('A100')
  await page.getByText('售价 ¥99').click()

  // Nobody leaves a field that was only spoken into: its figure counts at once.
  await hearAlways(page, '三十', '五件')
  const quantity = page.getByRole('textbox', { name: '数量' })
  await speakInto(page, quantity)
  // The two phrases, 30 and "five pieces", make one figure, without the unit: 35.
  await expect(quantity).toHaveValue('35')
  await expect(page.getByText('1款 · 35件')).toBeVisible()
  await hearAlways(page, '二十五块')
  await speakInto(page, page.getByRole('textbox', { name: '单价' }))
  // 35 pieces at 25 are 875, so the price counts without leaving its field.
  await expect(page.getByText('¥875').first()).toBeVisible()
})

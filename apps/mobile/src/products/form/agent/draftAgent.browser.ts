import { expect, test } from '../../../../../../tools/browserTest'
import { say } from '../../../app/browserTests/assistantSteps'
import { button, enterShop, field, openBusiness } from '../../../app/browserTests/signInSteps'

test('a new product is sold, described and counted by what is said of it', async ({ page }) => {
  await enterShop(page, await openBusiness(page))
  await button(page, '销售').click()
  await say(page, '销售助手', 'K777两件单价八十')
  await expect(page.getByText('1款 · 2件')).toBeVisible()

  await button(page, '编辑').click()
  await say(page, '销售助手', '成本六十，售价九十')
  await expect(field(page, '进价')).toHaveValue('60')
  await expect(field(page, '售价')).toHaveValue('90')
  await say(page, '销售助手', '红色黑色SM')
  await say(page, '销售助手', '保存')
  await expect(field(page, '进价')).toBeHidden()

  await say(page, '销售助手', 'K777红色M改成十件，K777黑色S改成两件')
  await expect(page.getByText('1款 · 12件')).toBeVisible()
})

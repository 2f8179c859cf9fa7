import { expect, test } from '../../../../../tools/browserTest'
import { button, enterShop, openBusiness } from '../../app/browserTests/signInSteps'
import { hearAlways } from '../pretendSpeech'

test('a field that a finger rests on takes what is said, the way that it needs it', async ({
  page,
}) => {
  await enterShop(page, await openBusiness(page))
  await hearAlways(page, 'K七七七。')
  await button(page, '销售').click()
  const search = page.getByPlaceholder('输入款号搜索...')
  const { x = 0, y = 0 } = (await search.boundingBox()) ?? {}
  const touches = [{ identifier: 0, clientX: x + 5, clientY: y + 5 }]
  await search.dispatchEvent('touchstart', { touches, changedTouches: touches })
  await expect(page.getByTestId('voice-recording-banner')).toBeVisible()
  await search.dispatchEvent('touchend', { touches: [], changedTouches: touches })
  await expect(search).toHaveValue('K777')
})

/*
 * Blocks the download of the gallery's code in a browser and checks that a retry fails while it is
 * blocked and succeeds afterwards.
 */
import { expect, test } from '../../../../../tools/browserTest'

test('a screen whose code did not arrive opens at the next attempt', async ({
  page,
  pageErrors,
}) => {
  const code = '**/Gallery-*.js'
  await page.route(code, (route) => route.abort())
  await page.goto('/#/gallery')
  await page.reload()
  const retry = page.getByText('加载失败，点击重试')
  await expect(retry).toBeVisible()
  await retry.click()
  await expect(retry).toBeVisible()
  await page.unroute(code)
  await retry.click()
  await expect(page.getByTestId('gallery-sections')).toBeVisible()
  // `splice(0)` also empties the list while it is counted.
  expect(pageErrors.splice(0)).toHaveLength(2)
})

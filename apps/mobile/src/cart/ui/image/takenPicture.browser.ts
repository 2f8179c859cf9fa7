import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../../tools/browserTest'
import { choosePicture } from '../../../app/browserTests/choosePicture'
import { find } from '../../../app/browserTests/insidePage'
import { enterShop, openBusiness } from '../../../app/browserTests/signInSteps'

test('a photo chosen on a line is sent in a size that a shop can afford, and shows there', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  await enterShop(page, owner)
  const photo = await drawPhoto(page, 3000, 1500)
  await page.goto('/#/gallery')
  await page.reload()
  // The gallery has no server of its own.
  const config = await find<typeof import('../../../services/config/runtimeConfig')>(
    page,
    'prepareRuntimeConfig',
  )
  await config.evaluate(({ prepareRuntimeConfig }) => prepareRuntimeConfig())
  await page.getByRole('button', { name: '购物车' }).click()
  await page.getByRole('radio', { name: '进货' }).click()
  const line = page.getByRole('listitem').filter({ hasText: 'N100' })
  const take = line.getByRole('button', { name: '上传商品图片' })

  await take.click()
  await page.getByRole('button', { name: '取消' }).click()
  await take.click()
  const sent = page.waitForResponse('**/upload-sessions/complete')
  await choosePicture(page, '从相册选择', photo)
  const { asset } = (await (await sent).json()).data
  expect(asset).toMatchObject({ width: 1600, height: 800, mimeType: 'image/jpeg' })
  await expect(line.getByRole('button', { name: '商品图片', exact: true })).toBeVisible()
  await expect(line.locator(`img[src*="${asset.id}"]`)).toBeAttached()

  // A product keeps its picture, also one that this device can't show.
  const shirt = page.getByRole('listitem').filter({ hasText: 'S3050' })
  await expect(shirt.getByRole('button', { name: /商品图片/ })).toHaveCount(0)
})

function drawPhoto(page: Page, width: number, height: number): Promise<string> {
  return page.evaluate(
    ([x, y]) => {
      const canvas = document.createElement('canvas')
      canvas.width = x
      canvas.height = y
      canvas.getContext('2d')?.fillRect(0, 0, x, y / 2)
      return canvas.toDataURL('image/png')
    },
    [width, height] as const,
  )
}

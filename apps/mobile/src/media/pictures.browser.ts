import type { Page } from '@playwright/test'
import { expect, test } from '../../../../tools/browserTest'
import { find } from '../app/browserTests/insidePage'
import { enterShop, expectSynced, openBusiness } from '../app/browserTests/signInSteps'

const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  'base64',
)

test('a picture of the shop is fetched from the server once, and then is on the device', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  const wanted = { scope: 'product', fileName: 'a.png', contentType: 'image/png' }
  const session = { ...wanted, sizeBytes: PIXEL.length }
  const { asset, upload } = Object(await owner.ask('POST', 'media/upload-sessions', session))
  await page.request.put(upload.url, { headers: upload.headers, data: PIXEL })
  await owner.ask('POST', 'media/upload-sessions/complete', { assetId: asset.id })

  await enterShop(page, owner)
  const reference = { assetId: asset.id, originalKey: asset.originalKey }
  await showPicture(page, reference)
  await expect(page.locator('#picture img[src^="blob:"]')).toBeAttached()

  const requests: string[] = []
  page.on('request', (request) => requests.push(request.url()))
  await page.reload()
  await expectSynced(page)
  await showPicture(page, reference)
  await expect(page.locator('#picture img[src^="blob:"]')).toBeAttached()
  expect(requests.filter((url) => url.includes('/api/media/'))).toEqual([])
})

interface Renderer {
  createRoot(holder: Element): { render(view: object): void }
}

/** As a screen with products does. */
async function showPicture(
  page: Page,
  mediaRef: { readonly assetId: string; readonly originalKey: string },
): Promise<void> {
  const react = await find<typeof import('react')>(page, 'createElement')
  const dom = await find<Renderer>(page, 'createRoot')
  const view = await find<typeof import('./CachedImage')>(page, 'CachedImage')
  await page.evaluate(
    ([{ createElement }, { createRoot }, { CachedImage }, shown]) => {
      const holder = document.body.appendChild(document.createElement('div'))
      holder.id = 'picture'
      createRoot(holder).render(createElement(CachedImage, { mediaRef: shown }))
    },
    [react, dom, view, mediaRef] as const,
  )
}

/** For browser tests: a picture that the device has, given as a data address. */

import type { Page } from '@playwright/test'
import { button } from './signInSteps'

export async function choosePicture(page: Page, way: string, picture: string): Promise<void> {
  const [, kind = '', content = ''] = /^data:image\/(\w+);base64,(.+)$/.exec(picture) ?? []
  const chooser = page.waitForEvent('filechooser')
  await button(page, way).click()
  await (await chooser).setFiles({
    name: `picture.${kind}`,
    mimeType: `image/${kind}`,
    buffer: Buffer.from(content, 'base64'),
  })
}

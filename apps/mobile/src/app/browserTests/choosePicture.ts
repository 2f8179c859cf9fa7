/** For browser tests: pictures that the device has, given as data addresses. */

import type { Page } from '@playwright/test'
import { button } from './signInSteps'

export async function choosePicture(
  page: Page,
  way: string,
  ...pictures: readonly string[]
): Promise<void> {
  const files = pictures.map((picture) => {
    const [, kind = '', content = ''] = /^data:image\/(\w+);base64,(.+)$/.exec(picture) ?? []
    const buffer = Buffer.from(content, 'base64')
    return { name: `picture.${kind}`, mimeType: `image/${kind}`, buffer }
  })
  const chooser = page.waitForEvent('filechooser')
  await button(page, way).click()
  await (await chooser).setFiles(files)
}

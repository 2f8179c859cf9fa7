/** For browser tests: what a whole column of colours and sizes gets. */

import { expect, type Locator } from '@playwright/test'

export async function typeIntoHeading(heading: Locator, text: string): Promise<void> {
  const page = heading.page()
  await heading.click()
  // The field takes the place of the heading, and gets the focus a frame later.
  await expect(page.locator('input:focus')).toHaveValue('')
  await page.keyboard.type(text)
}

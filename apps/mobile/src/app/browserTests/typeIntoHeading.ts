/** For browser tests: what a whole column of colours and sizes gets. */

import type { Locator } from '@playwright/test'

export async function typeIntoHeading(heading: Locator, text: string): Promise<void> {
  await heading.click()
  await heading.page().keyboard.type(text)
}

/** For browser tests: what a whole column of colours and sizes gets. */

import type { Locator } from '@playwright/test'

export async function typeIntoHeading(heading: Locator, text: string): Promise<void> {
  await heading.click()
  // Faster keys would be those of a scanner.
  await heading.page().keyboard.type(text, { delay: 60 })
}

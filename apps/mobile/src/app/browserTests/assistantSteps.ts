/** For browser tests: speaks with the assistant of a screen in writing. */

import { expect, type Page } from '@playwright/test'
import { button } from './signInSteps'

export async function say(page: Page, assistant: string, text: string): Promise<void> {
  await button(page, assistant).click()
  await page.getByLabel('指令').fill(text)
  await button(page, '执行').click()
}

export async function choose(page: Page, label: string): Promise<void> {
  const card = page.getByTestId('screen-agent-decision-card-wrap')
  await card.getByText(label).first().click()
  await expect(card).toBeHidden()
}

/** For browser tests: speaks with the assistant of a screen. */

import { expect, type Page } from '@playwright/test'
import { button } from './signInSteps'

export async function say(page: Page, assistant: string, text: string): Promise<void> {
  await button(page, assistant).click()
  await page.getByLabel('指令').fill(text)
  await button(page, '执行').click()
}

/** It listens meanwhile, or asks for what it can't hear. */
export async function holdButton(page: Page, assistant: string): Promise<void> {
  await button(page, assistant).hover()
  await page.mouse.down()
  await expect(page.getByText(`正在为“${assistant}”输入`)).toBeVisible()
  await page.mouse.up()
}

export async function choose(page: Page, label: string): Promise<void> {
  const card = page.getByTestId('screen-agent-decision-card-wrap')
  await card.getByText(label).first().click()
  await expect(card).toBeHidden()
}

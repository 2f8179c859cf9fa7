/** For browser tests: new colours or sizes of a product, on the screen that asks for them. */

import type { Page } from '@playwright/test'
import { button, field } from './signInSteps'

export async function chooseSpecs(page: Page, axis: '颜色' | '尺码', names: string): Promise<void> {
  await button(page, `添加${axis}`).click()
  await field(page, `新建${axis}`).fill(names)
  // By a key: what lies below comes up under the finger, and a quick tap is not for it.
  await page.getByRole('button', { name: /^完成/ }).press('Enter')
}

/** For browser tests: how a user comes to a printer. */

import { expect, type Page } from '@playwright/test'
import { openScreen } from './insidePage'
import { button } from './signInSteps'

export async function choosePrinter(page: Page, port: number): Promise<void> {
  await openScreen(page, 'PrinterSettings')
  await connectPrinter(page, port)
}

/** In the printer settings. */
export async function connectPrinter(page: Page, port: number): Promise<void> {
  await page.getByLabel('IP 地址').fill('127.0.0.1')
  await page.getByLabel('端口').fill(String(port))
  await button(page, '使用这台打印机').click()
  await expect(page.getByText('已连接')).toBeVisible()
}

/** For browser tests: compares the screens of a device, and what the server answers, with the book of the day. */

import { expect, type Page } from '@playwright/test'
import { openScreen } from '../insidePage'
import { button } from '../signInSteps'
import type { DayBook } from './dayBook'
import { ALL_GOODS, BRANCH, CUSTOMER, SHIRT, SUPPLIER } from './goods'

export async function expectDay(page: Page, { read, yuan }: DayBook): Promise<void> {
  const stock = ALL_GOODS.reduce((sum, { code }) => sum + read(`${code} here`), 0)
  await expect(button(page, `今日净销售额 ${yuan('sales')}`)).toBeVisible()
  await expect(button(page, `今日净销量 ${read('pieces sold')}件`)).toBeVisible()
  await expect(button(page, `当前库存 ${stock}`)).toBeVisible()

  await openScreen(page, 'UnifiedReport')
  const figures = page.getByTestId('stat-card-value-display')
  const openTab = (name: string) =>
    page.getByTestId('unified-report-main-tabs').getByText(name).click()
  const sold = [yuan('sales'), String(read('pieces sold')), String(read('orders')), yuan('profit')]
  await expect(figures).toHaveText(sold)
  await openTab('进货')
  await expect(figures).toHaveText([yuan('purchases'), String(read('pieces bought')), '1'])
  await openTab('财务')
  await page.getByText('按付款方式').click()
  const report = page.getByTestId('unified-report-screen-root')
  await expect(report).toContainText(`微信${yuan('received by wechat')}`)
  await expect(report).toContainText(`现金${yuan('received by cash')}`)
  await expect(report).toContainText(`总支出${yuan('spent by wechat', 'spent by alipay')}`)

  await openScreen(page, 'Suppliers')
  await expect(page.getByRole('button', { name: SUPPLIER })).toContainText(yuan('owed to supplier'))
  await openScreen(page, 'Customers')
  await page.getByRole('button', { name: CUSTOMER }).click()
  await page.getByRole('tab', { name: /^看钱（/ }).click()
  await expect(page.getByLabel(`期末应收 ${yuan('customer owes')}`)).toBeVisible()

  await openScreen(page, 'ProductList')
  for (const { code, name } of ALL_GOODS) {
    await expect(button(page, `${code}/${name}`).last()).toContainText(`存${read(`${code} here`)}`)
  }
}

/** For who works in both shops. */
export async function expectBranch(page: Page, { read }: DayBook): Promise<void> {
  await openScreen(page, 'Home')
  await page.getByRole('button', { name: /^切换门店/ }).click()
  await page.getByText(BRANCH).last().click()
  await expect(button(page, `当前库存 ${read(`${SHIRT.code} in branch`)}`)).toBeVisible()
}

/** It reckons by itself, in its own database. */
export async function askServer(page: Page, { yuan }: DayBook): Promise<void> {
  await openScreen(page, 'AiChat')
  const answer = page.getByTestId('analytics-chat-message-assistant').last()
  const question = page.getByPlaceholder('问问经营情况')
  const ask = async (text: string, ...answers: readonly string[]) => {
    await question.fill(text)
    await question.press('Enter')
    for (const figure of answers) await expect(answer).toContainText(figure)
  }
  await ask('今天赚了多少', `净销售额${yuan('sales')}`, `毛利${yuan('profit')}`)
  const [received, spent] = [yuan('received by wechat'), yuan('spent by wechat')]
  await ask('今天收了多少钱', `微信收入${received}支出${spent}`)
  await ask('还没结清的客户', `${CUSTOMER}${yuan('customer owes')}`)
  await ask('欠供应商多少', `${SUPPLIER}${yuan('owed to supplier')}`)
}

/** For browser tests: what people do in a shop, from the home and back to it. Each enters it in the book of the day. */

import { expect, type Page } from '@playwright/test'
import { photographSlip } from '../../../../../server/src/ocr/testSlip'
import { holdBeforeCamera, photographTag, READING_MS } from '../../../ocr/scan/pretendCamera'
import { hearAlways } from '../../../voice/pretendSpeech'
import { choose, holdButton } from '../assistantSteps'
import { choosePicture } from '../choosePicture'
import { button, expectHome, field } from '../signInSteps'
import type { DayBook, Entries } from './dayBook'
import { BELT, BRANCH, CUSTOMER, type Goods, HOODIE, SHIRT, SUPPLIER } from './goods'

const CHEAPER_BELT: Goods = { ...BELT, price: 1380 }

interface Sale {
  readonly goods: Goods
  readonly pieces: number
  /** Who says nothing pays all. */
  readonly debt?: number
}

export async function sell(page: Page, book: DayBook, sale: Sale): Promise<void> {
  const { goods, pieces, debt = 0 } = sale
  await button(page, '销售').click()
  if (debt > 0) {
    await page.getByRole('button', { name: /^选择客户/ }).click()
    await page.getByText(CUSTOMER).click()
  }
  await addGoods(page, goods)
  await field(page, '数量').fill(String(pieces))
  await field(page, '数量').press('Enter')
  if (debt > 0) await field(page, '实收').fill(String((goods.price * pieces - debt) / 100))
  await closeSale(page, book, sale)
}

async function closeSale(page: Page, book: DayBook, { goods, pieces, debt = 0 }: Sale) {
  await expect(page.getByText(`1款 · ${pieces}件`)).toBeVisible()
  await button(page, '确认开单').click()
  await leave(page)
  const paid = goods.price * pieces - debt
  book.enter(handOver(goods, pieces), { orders: 1, 'customer owes': debt })
  book.enter({ 'received by wechat': paid })
}

/** Pieces that come back are fewer than none. */
function handOver({ code, price, cost }: Goods, pieces: number): Entries {
  return {
    sales: price * pieces,
    profit: (price - cost) * pieces,
    'pieces sold': pieces,
    [`${code} here`]: -pieces,
  }
}

export async function sellInTheMorning(page: Page, book: DayBook): Promise<void> {
  await sell(page, book, { goods: SHIRT, pieces: 2, debt: 2975 })

  await button(page, '销售').click()
  const tag = await photographTag(['品牌：华美', `款号：${HOODIE.code}`])
  await button(page, '拍吊牌').click()
  await choosePicture(page, '选择图片', tag)
  await expect(page.getByText('1款 · 1件')).toBeVisible({ timeout: READING_MS })
  await closeSale(page, book, { goods: HOODIE, pieces: 1 })

  await button(page, '销售').click()
  await holdBeforeCamera(page, BELT.barcode)
  await button(page, '扫条码').click()
  await closeSale(page, book, { goods: BELT, pieces: 1 })
}

export async function serveInTheAfternoon(page: Page, book: DayBook): Promise<void> {
  await button(page, '商品').click()
  const belt = button(page, `${BELT.code}/${BELT.name}`)
  await expect(belt).toContainText(`¥${CHEAPER_BELT.price / 100}`)
  await button(page, '返回').click()

  await hearAlways(page, `${BELT.code}两件`)
  await button(page, '销售').click()
  await holdButton(page, '销售助手')
  await choose(page, BELT.code)
  await closeSale(page, book, { goods: CHEAPER_BELT, pieces: 2 })

  await sellByMistake(page)

  await takeBack(page, SHIRT)
  await button(page, '确认提交').click()
  await leave(page)
  book.enter(handOver(SHIRT, -1), { 'spent by wechat': SHIRT.price })

  await takeBack(page, SHIRT)
  await page.getByRole('tab', { name: /^换出/ }).click()
  await addGoods(page, HOODIE)
  await button(page, '确认提交').click()
  await leave(page)
  book.enter(handOver(SHIRT, -1), handOver(HOODIE, 1))
  book.enter({ 'received by wechat': HOODIE.price - SHIRT.price })

  await button(page, '收款').click()
  await settle(page, '客户', CUSTOMER, '10.25', '现金')
  book.enter({ 'customer owes': -1025, 'received by cash': 1025 })

  await button(page, '库存盘点').click()
  await addGoods(page, BELT)
  const counted = field(page, '实际')
  await counted.fill(String(Number(await counted.inputValue()) - 1))
  await button(page, '提交盘点').click()
  await expect(page.getByRole('dialog', { name: '盘点已保存' })).toContainText('-1件')
  await leave(page, '继续盘点')
  book.enter({ [`${BELT.code} here`]: -1 })
}

/** Nothing of it counts once it is voided. */
async function sellByMistake(page: Page): Promise<void> {
  await button(page, '销售').click()
  await addGoods(page, SHIRT)
  await button(page, '确认开单').click()
  await leave(page)
  await button(page, '单据').click()
  await page
    .getByTestId(/^document-center-row-sales/)
    .first()
    .click()
  await button(page, '作废').click()
  await button(page, '确认作废').click()
  await expect(page.getByText('作废信息')).toBeVisible()
  await button(page, '返回').last().click()
  await button(page, '返回').last().click()
  await expectHome(page)
}

export async function buyBySlip(page: Page, book: DayBook): Promise<void> {
  await button(page, '进货').click()
  await page.getByText(SUPPLIER).click()
  await button(page, '拍进货单').click()
  const slip = await photographSlip([
    ['款号', '名称', '数量', '单价', '金额'],
    [HOODIE.code, HOODIE.name, '10', '25.8', '258'],
    [BELT.code, BELT.name, '20', '6.3', '126'],
  ])
  await choosePicture(page, '从相册选择', slip)
  await expect(page.getByText('匹配 2')).toBeVisible({ timeout: READING_MS })
  await button(page, '加入进货单').click()
  await field(page, '实付').fill('100.5')
  await button(page, '确认进货').click()
  await leave(page)
  book.enter({ purchases: 38400, 'pieces bought': 30, 'spent by wechat': 10050 })
  book.enter({ 'owed to supplier': 28350, 'K1008 here': 10, 'B200 here': 20 })
}

export async function payForGoods(page: Page, book: DayBook): Promise<void> {
  await button(page, '付款').click()
  await settle(page, '供应商', SUPPLIER, '83.5', '支付宝')
  book.enter({ 'owed to supplier': -8350, 'spent by alipay': 8350 })
}

async function settle(page: Page, side: string, partner: string, amount: string, way: string) {
  await page.getByTestId('settlement-amount').fill(amount)
  await page.getByText(`选择${side}`).click()
  await page.getByText(partner).click()
  await page.getByText(way, { exact: true }).click()
  await page.getByRole('button', { name: /^确认[收付]款$/ }).click()
  await button(page, '完成').click()
  await expectHome(page)
}

export async function reducePrice(page: Page): Promise<void> {
  await button(page, '商品').click()
  await button(page, `${BELT.code}/${BELT.name}`).click()
  await button(page, '编辑商品').click()
  await field(page, '售价').fill(String(CHEAPER_BELT.price / 100))
  await button(page, '保存修改').click()
  await expect(page.getByText('¥13.8').first()).toBeVisible()
  await button(page, '返回').last().click()
  await expectHome(page)
}

export async function sendToBranch(page: Page, book: DayBook): Promise<void> {
  await button(page, '库存调拨').click()
  await expect(button(page, `选择调入门店，当前：${BRANCH}`)).toBeVisible()
  await addGoods(page, SHIRT)
  await field(page, '调拨数量').fill('4')
  await button(page, '确认调拨').click()
  await leave(page)
  book.enter({ [`${SHIRT.code} here`]: -4, [`${SHIRT.code} in branch`]: 4 })
}

async function takeBack(page: Page, goods: Goods): Promise<void> {
  await button(page, '销售退换货').click()
  await addGoods(page, goods)
}

async function addGoods(page: Page, { code, name }: Goods): Promise<void> {
  await page.getByTestId('product-input-bar').fill(code)
  await button(page, `${code}/${name}`).click()
}

/** From the message that all went well. */
export async function leave(page: Page, next = '再来一单'): Promise<void> {
  await button(page, next).click()
  await button(page, '返回').click()
  await expectHome(page)
}

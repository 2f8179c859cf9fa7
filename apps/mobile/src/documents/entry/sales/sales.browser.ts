import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../../tools/browserTest'
import {
  makeCaller,
  makeMovement,
  makeProduct,
  makeSku,
  pushOf,
} from '../../../../../server/src/sync/testRows'
import {
  button,
  expectSynced,
  type Member,
  openBusiness,
  signIn,
} from '../../../app/account/signInSteps'
import { readSales } from '../../../app/insidePage'

async function openCounter(page: Page): Promise<Member> {
  const owner = await openBusiness(page)
  await stock(owner, 'A100', 20)
  await signIn(page, owner)
  await expectSynced(page)
  await button(page, '销售').click()
  return owner
}

/** Pieces at ¥99. */
async function stock({ user, ask }: Member, code: string, quantity: number): Promise<void> {
  const { id: userId, tenantId, shopId } = user
  const caller = makeCaller({ userId, tenantId, shopId })
  const product = makeProduct(caller, { code, specMode: 'single', retailPrice: 99 })
  const sku = makeSku(caller, product, { retailPrice: 99 })
  const opening = { skuBusinessId: sku.businessId, quantity, type: 'init' }
  const movement = makeMovement(caller, '', { ...opening, referenceType: 'product_init' })
  const rows = { products: [product], product_skus: [sku], stock_movements: [movement] }
  await ask('POST', 'sync/push', pushOf(rows))
}

const search = (page: Page) => page.getByPlaceholder('输入款号搜索...')
const inTheBooks = async (page: Page) => (await readSales(page)).length

test('a sale is in the cart or in the books, never in both and never lost', async ({ page }) => {
  await openCounter(page)
  await search(page).fill('A100')
  await page.getByText('售价 ¥99').click()
  await expect(page.getByText('1款 · 1件')).toBeVisible()

  await page.reload()
  await button(page, '销售').click()
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  // As the impatient do.
  await button(page, '确认开单').dblclick()
  await expect(page.getByRole('dialog')).toContainText(/开单成功.*¥99.*单据号：SO-/)

  await page.reload()
  await button(page, '销售').click()
  await expect(page.getByText('还没有商品')).toBeVisible()
  expect(await inTheBooks(page)).toBe(1)
})

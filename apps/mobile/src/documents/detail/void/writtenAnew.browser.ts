/*
 * Voids a purchase and reopens its goods while another unfinished purchase fills the cart. The
 * first attempt is declined and must leave both the old document and the waiting B200 alone. The
 * second is agreed to, and the page is reloaded at the moment the cart is marked as being
 * replaced, so A100 can only show up afterwards if it was stored by then. The reopened purchase is
 * then confirmed, and the stock tells whether each step counted once.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../../../../../../tools/browserTest'
import { find, openScreen } from '../../../app/browserTests/insidePage'
import { button, enterShop, openBusiness } from '../../../app/browserTests/signInSteps'
import { addSupplier, stock } from '../../../app/browserTests/stockOnServer'

test('a purchase is only voided where its goods find room, and they are there when the page ends right after', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  await stock(owner, { code: 'A100', costPrice: 40 }, { code: 'B200', costPrice: 20 })
  await addSupplier(owner, '王记服饰')
  await enterShop(page, owner)
  await button(page, '进货').click()
  await page.getByText('王记服饰').click()
  const add = async (code: string) => {
    await page.getByTestId('product-input-bar').fill(code)
    await button(page, code).click()
  }
  await add('A100')
  await button(page, '确认进货').click()
  await button(page, '再来一单').click()
  await add('B200')

  const reopen = async (answer: string) => {
    await openScreen(page, 'DocumentCenter', { initialTab: 'purchase' })
    await page.getByText('王记服饰').last().click()
    await button(page, '作废重开').click()
    await button(page, '确认作废').click()
    const question = page.getByRole('alertdialog', { name: '这里还有没提交的商品' })
    await question.getByRole('button', { name: answer }).click()
  }
  await reopen('取消')
  await expect(page.getByText('原单没有作废')).toBeVisible()
  await expect(page.getByText('B200')).toBeVisible()

  // Must come before the second attempt, as the subscription only hears changes made after it.
  await endBeforeGoodsArrive(page)
  // The wait starts before the clicks, or the load could be over before anyone listens.
  await Promise.all([page.waitForEvent('load'), reopen('清空并继续')])
  await button(page, '进货').click()
  await expect(page.getByText('A100')).toBeVisible()
  await expect(page.getByText('B200')).toBeHidden()
  await button(page, '确认进货').click()
  await button(page, '再来一单').click()
  await page.reload()
  await button(page, '进货').click()
  await page.getByText('王记服饰').click()
  await expect(page.getByText('还没有进货商品')).toBeVisible()
  await page.getByTestId('product-input-bar').fill('A100')
  // Bought, voided and bought again leaves one piece on top of the opening 20; a voided purchase
  // that still counted would give 22.
  await expect(page.getByTestId('product-search-results')).toContainText('库存 21')
})

async function endBeforeGoodsArrive(page: Page): Promise<void> {
  const carts = await find<typeof import('../../../cart/ui/stores/cartStore')>(page, 'useCartStore')
  await carts.evaluate(({ useCartStore }) =>
    useCartStore.subscribe(({ isBeingReplaced }) => {
      if (!isBeingReplaced) return
      // A reload does not stop the running script, so the loop below holds the page's thread for a
      // second.
      location.reload()
      // Nothing more may be stored.
      for (const end = Date.now() + 1_000; Date.now() < end; );
    }),
  )
}

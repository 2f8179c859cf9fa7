import type { Page } from '@playwright/test'
import { COMPUTER, expect, test } from '../../../../tools/browserTest'
import { find, openScreen, readUser } from '../app/browserTests/insidePage'
import { button, enterShop, openBusiness } from '../app/browserTests/signInSteps'
import type { CartScene } from '../cart/scenes'

test.beforeEach(async ({ page }) => {
  await enterShop(page, await openBusiness(page))
})

test('several products are deleted after one question, with the stock that they have', async ({
  page,
}) => {
  await openScreen(page, 'ProductList')
  await expect(page.getByText('还没有商品')).toBeVisible()
  // They appear in the open list, as those of another device do.
  await stock(page, { K1: 5, K2: 0, K3: 2 })
  const rows = page.getByRole('list').getByRole('listitem')
  await expect(rows).toHaveCount(3)

  await button(page, '多选').click()
  for (const code of ['K1', 'K2', 'K3']) await page.getByRole('checkbox', { name: code }).click()
  await button(page, '批量删除').click()
  const question = page.getByRole('dialog', { name: '2 个商品还有库存' })
  await expect(question).toContainText('剩余 5 件')
  await question.getByRole('button', { name: '取消' }).click()
  await expect(rows).toHaveCount(3)
  // Back ends the choice before it leaves the screen.
  await page.goBack()
  await expect(button(page, '多选')).toBeVisible()

  await button(page, '多选').click()
  for (const code of ['K1', 'K2', 'K3']) await page.getByRole('checkbox', { name: code }).click()
  await button(page, '批量删除').click()
  await question.getByRole('button', { name: '清零并删除' }).click()
  await expect(page.getByText('还没有商品')).toBeVisible()
  expect(await readStock(page)).toBe(0)
})

test('beside the details of a product the list keeps its place', async ({ page }) => {
  await page.setViewportSize(COMPUTER)
  const codes = Array.from({ length: 30 }, (_, index) => `K${100 + index}`)
  await stock(page, Object.fromEntries(codes.map((code) => [code, 0])))
  await openScreen(page, 'ProductList')
  const row = (code: string) => page.getByRole('button', { name: code, exact: true })
  await row('K129').hover()
  await page.mouse.wheel(0, 2_000)
  await row('K115').click()
  await page.getByRole('tab', { name: '已下架' }).click()
  await expect(row('K115')).toContainText('已下架')

  await row('K113').click()
  const place = await row('K114').boundingBox()
  await button(page, '删除').click()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  await expect(page.getByText('选择一件商品')).toBeVisible()
  await expect(row('K113')).toHaveCount(0)
  expect(await row('K114').boundingBox()).toEqual(place)

  // What is found moves the list to its top while the user types on.
  const search = page.getByPlaceholder('输入款号名称...')
  await search.click()
  await search.pressSequentially('K105', { delay: 250 })
  await expect(search).toHaveValue('K105')
  await expect(page.getByRole('listitem').first()).toContainText('K105')
})

test('who comes back from a product finds the list where it was', async ({ page }) => {
  const codes = Array.from({ length: 60 }, (_, index) => `K${100 + index}`)
  await stock(page, Object.fromEntries(codes.map((code) => [code, 0])))
  await openScreen(page, 'ProductList')
  const row = page.getByRole('button', { name: 'K125', exact: true })
  await page.getByRole('listitem').first().hover()
  for (let turn = 0; turn < 12 && !(await row.isVisible()); turn++) {
    await page.mouse.wheel(0, 400)
    await page.waitForTimeout(100)
  }
  await row.click()
  await expect(page.getByRole('heading', { name: '商品详情' })).toBeVisible()
  await page.goBack()
  await expect(row).toBeInViewport()
})

test('a selection that is given up leaves the cart as it was', async ({ page }) => {
  await stock(page, { K1: 9, K2: 9, K3: 9, K4: 9, K5: 9 })
  await openSelection(page)
  const pick = (code: string) => button(page, `选择 ${code}`).click()
  for (const code of ['K1', 'K2', 'K3']) await pick(code)
  await page.getByRole('textbox', { name: '数量·K2' }).fill('4')
  // Without leaving the field.
  await button(page, '选好了').click()
  const chosen = ['K1 1', 'K2 4', 'K3 1']
  await expect(button(page, '选好了')).toBeHidden()
  expect(await readCart(page)).toEqual(chosen)

  await openSelection(page)
  await button(page, '已选商品，3 款').click()
  await button(page, '取消选择').first().click()
  await page.keyboard.press('Escape')
  await pick('K4')
  await pick('K5')
  await page.getByRole('textbox', { name: '数量·K3' }).fill('7')
  await page.goBack()
  await expect(page.getByRole('alertdialog')).toContainText('• K4\n• K5')
  await button(page, '取消').click()
  await expect(button(page, '已选商品，4 款')).toBeVisible()
  await button(page, '返回').last().click()
  await button(page, '放弃').click()
  await expect(button(page, '选好了')).toBeHidden()
  expect(await readCart(page)).toEqual(chosen)
})

test('only what the shop has can be picked for another shop', async ({ page }) => {
  await stock(page, { K1: 5, K2: 0 })
  await openSelection(page, 'inventoryTransfer')
  await expect(button(page, '选择 K1')).toBeVisible()
  await expect(button(page, '选择 K2')).toBeHidden()
  await expect(page.getByRole('tab', { name: /^全部/ })).toContainText('1')
})

test('who folds up the colours of a selected product keeps the product', async ({ page }) => {
  await stock(page, { K1: 9 }, { colorName: '红', sizeName: 'S' })
  await openSelection(page)
  await button(page, '选择 K1').click()
  await expect(page.getByText('1款还没填数量')).toBeVisible()
  await button(page, '增加红·S·数量').click()
  await button(page, '细化').click()
  await expect(button(page, '增加红·S·数量')).toBeHidden()
  await button(page, '选好了').click()
  await expect(button(page, '选好了')).toBeHidden()
  expect(await readCart(page)).toEqual(['K1 1'])
})

/** Products with as many pieces of each in the shop of the user; without colours, or each in this one. */
async function stock(
  page: Page,
  goods: Readonly<Record<string, number>>,
  spec?: { readonly colorName: string; readonly sizeName: string },
): Promise<void> {
  const container = await find<typeof import('../services/container')>(page, 'mobileContainer')
  const { id: userId, tenantId, shopId } = await readUser(page)
  const context = { userId, tenantId, shopId, permissions: ['*'] }
  for (const [code, initialQty] of Object.entries(goods)) {
    const spu = {
      businessId: crypto.randomUUID(),
      code,
      specMode: spec ? 'multi' : 'single',
      retailPrice: 99,
    } as const
    const payload = { spu, skus: [{ initialQty, ...spec }] }
    const command = { type: 'CREATE_PRODUCT', context, payload } as const
    const result = await container.evaluate(
      ({ mobileContainer }, create) =>
        mobileContainer.resolve('PRODUCT_EDIT_COMMAND_SERVICE').execute(create),
      command,
    )
    expect(result).toEqual({ success: true })
  }
}

/** What is left in all shops together. */
async function readStock(page: Page): Promise<number> {
  const instance = await find<typeof import('../database/instance')>(page, 'getDatabase')
  return instance.evaluate(async ({ getDatabase }) => {
    const movements = await getDatabase().get('stock_movements').query().fetch()
    return movements.reduce((sum, row) => sum + Number(row._getRaw('quantity')), 0)
  })
}

async function openSelection(page: Page, scene: CartScene = 'sales'): Promise<void> {
  const navigation = await find<typeof import('../ui/navigation/navigationRef')>(
    page,
    'navigationRef',
  )
  await navigation.evaluate(
    ({ navigate }, opened) => navigate('ProductSelection', { scene: opened }),
    scene,
  )
}

async function readCart(page: Page): Promise<readonly string[]> {
  const store = await find<typeof import('../cart/ui/stores/cartStore')>(page, 'getCartSceneItems')
  return store.evaluate(({ getCartSceneItems }) =>
    getCartSceneItems('sales').map(({ productCode, quantity }) => `${productCode} ${quantity}`),
  )
}

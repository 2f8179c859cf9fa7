import type { Page } from '@playwright/test'
import { expect, test } from '../../../../tools/browserTest'
import { find, openScreen } from '../app/browserTests/insidePage'
import { button, enterShop, expectHome, field, openBusiness } from '../app/browserTests/signInSteps'

async function readPicks(page: Page, returnTo: string) {
  const results = await find<typeof import('../services/selectorResults')>(
    page,
    'consumeSelectorResults',
  )
  return results.evaluate(
    ({ consumeSelectorResults }, key) => consumeSelectorResults(key),
    returnTo,
  )
}

test.beforeEach(async ({ page }) => {
  await enterShop(page, await openBusiness(page))
})

test('a customer entered from the picker comes back chosen, and is offered to who enters it again', async ({
  page,
}) => {
  const enter = async (name: string) => {
    await openScreen(page, 'CustomerSelect', { returnTo: 'Home' })
    await button(page, '新建').click()
    await field(page, '客户名称').fill(name)
    await field(page, '手机号').fill('139 1111 2222')
    await button(page, '保存').click()
  }
  await enter('李姐')
  await expectHome(page)
  const li = { name: '李姐', phone: '13911112222' }
  expect(await readPicks(page, 'Home')).toMatchObject([{ customer: li }])

  await enter('小李')
  await button(page, '使用已有的').click()
  await expectHome(page)
  expect(await readPicks(page, 'Home')).toMatchObject([{ customer: li }])

  await openScreen(page, 'CustomerSelect', { returnTo: 'Home' })
  await field(page, '搜索客户').fill('lj')
  await page.getByText('13911112222').click()
  expect(await readPicks(page, 'Home')).toMatchObject([{ customer: li }])
})

test('a deleted supplier is gone from the lists, and Back does not lead to its page', async ({
  page,
}) => {
  await button(page, '供应商').click()
  await button(page, '新建').click()
  await field(page, '供应商名称').fill('王记制衣')
  await field(page, '欠供应商款').fill('80')
  await button(page, '保存').click()
  await expect(page.getByText('¥80')).toHaveCount(2)

  await page.getByText('王记制衣').click()
  await page.getByText('资料', { exact: true }).click()
  await button(page, '删除供应商').click()
  await button(page, '申请删除供应商').click()
  await button(page, '确认删除供应商').click()
  await expect(page.getByRole('heading', { name: '供应商管理' })).toBeVisible()
  await expect(page.getByText('高效管理您的供应链')).toBeVisible()
  await page.goBack()
  await expectHome(page)
})

import { parseSystemRole } from '@corvane/shared/records'
import { expect, test } from '../../../../tools/browserTest'
import { makeCaller, makeSale, pushOf } from '../../../server/src/sync/testRows'
import {
  expectSynced,
  joinBusiness,
  type Member,
  newPhone,
  openBusiness,
  signIn,
} from '../app/account/signInSteps'
import { openScreen } from '../app/insidePage'

async function sellToday({ user, ask }: Member, billNo: string, total: number): Promise<void> {
  const { id: userId, tenantId, shopId } = user
  const sale = makeSale(makeCaller({ userId, tenantId, shopId }), { billNo, total })
  const headers = sale.sales_orders?.map((header) => ({ ...header, billDate: Date.now() })) ?? []
  await ask('POST', 'sync/push', pushOf({ ...sale, sales_orders: headers }))
}

test('the assistant answers what it offers to answer, with what the asker may see', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  const role = await owner.ask('POST', 'system/roles', {
    name: '导购',
    permissions: ['sales.view', 'sales.create', 'reports.sales.view', 'assistant.use'],
  })
  const roleId = parseSystemRole({ success: true, data: role }).id
  const phone = newPhone()
  const shopRoles = [{ shopId: owner.user.shopId, roleId, isDefault: true }]
  await owner.ask('POST', 'system/staff', { phone, name: '小美', shopRoles })
  const clerk = await joinBusiness(page, phone, 'login')
  await sellToday(owner, 'SO-1', 700)
  await sellToday(clerk, 'SO-2', 88)

  await signIn(page, clerk)
  await expectSynced(page)
  await openScreen(page, 'AiChat')
  await page.getByText('今天卖了多少？').click()
  const answers = page.getByTestId('analytics-chat-message-assistant')
  await expect(answers).toContainText('净销售额¥88')
  const question = page.getByPlaceholder('问问经营情况')
  await question.fill('本月的进价是多少')
  await question.press('Enter')
  await expect(answers.last()).toContainText('不在您的权限内')

  // Who comes back finds the conversation.
  await page.goBack()
  await expect(answers).toHaveCount(0)
  await openScreen(page, 'AiChat')
  await expect(answers).toHaveCount(2)
})

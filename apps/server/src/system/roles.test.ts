/*
 * Tests the routes for roles against one business that all the tests share, so what one test
 * leaves behind is there for the next. They follow a role from its making to its removal, then
 * check whose rights limit its permissions. The last one checks a rule that ties two permissions
 * together.
 */
import { parseSystemRole } from '@corvane/shared/records'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestBusiness, type TestBusiness } from './testBusiness'

let business: TestBusiness

beforeAll(async () => {
  business = await openTestBusiness()
})

afterAll(() => business.server.close())

const cashier = { name: '收银员', permissions: ['sales.view', 'sales.create'] }

it('a role is made, used and only removed when nobody has it', async () => {
  const { ask, owner, clerk, firstShop } = business
  const role = parseSystemRole(await ask(owner, 'POST', '/system/roles', cashier))
  expect(role).toMatchObject({ ...cashier, isSystem: false })
  // The same name a second time is a conflict.
  expect(await ask(owner, 'POST', '/system/roles', cashier)).toMatchObject({ status: 409 })

  const staff = `/system/staff/${clerk.user.id}/shop-roles`
  const give = (roleId: string) =>
    ask(owner, 'PUT', staff, { shopRoles: [{ shopId: firstShop, roleId }] })
  const path = `/system/roles/${role.id}`
  await give(role.id)
  expect(await ask(owner, 'DELETE', path)).toMatchObject({ status: 409 })

  // The clerk has the role at this moment, so the new permission must work for them without
  // another sign-in.
  await ask(owner, 'PUT', path, { ...cashier, permissions: ['settings.staff.view'] })
  expect(await ask(clerk, 'GET', '/system/staff')).toMatchObject({ status: 200 })
  // Moving the clerk to another role leaves this one unused, which is what lets the deletion
  // succeed.
  await give(business.roleId('salesperson'))
  expect(await ask(owner, 'DELETE', path)).toMatchObject({ status: 200 })
  expect(await ask(owner, 'GET', path)).toMatchObject({ status: 404 })
})

it('a role never allows more than whoever makes or changes it may do, wherever it is used', async () => {
  const { ask, owner, manager, secondShop, roleId } = business
  // The name is free again only because the test above deleted its role.
  const role = parseSystemRole(await ask(owner, 'POST', '/system/roles', cashier))
  const path = `/system/roles/${role.id}`
  const edit = { ...cashier, permissions: ['sales.view', 'sales.void'] }
  const profitable = { name: '会计', permissions: ['sensitive.price.profit'] }
  const all = { name: '全部', permissions: ['*'] }
  expect(await ask(manager, 'POST', '/system/roles', profitable)).toMatchObject({ status: 403 })
  expect(await ask(owner, 'POST', '/system/roles', all)).toMatchObject({ status: 400 })
  // Nobody has the role yet, so only the manager's rights in their current shop count. Once it is
  // used in the second shop, the same manager is refused.
  expect(await ask(manager, 'PUT', path, edit)).toMatchObject({ status: 200 })

  const phone = '13900000005'
  const shopRoles = [{ shopId: secondShop, roleId: role.id, isDefault: true }]
  await ask(owner, 'POST', '/system/staff', { phone, name: '小赵', shopRoles })
  // The manager has no say in the second shop.
  expect(await ask(manager, 'PUT', path, cashier)).toMatchObject({ status: 403 })
  const system = `/system/roles/${roleId('salesperson')}`
  // The owner lacks no right here: the conflict comes from the role being a fixed one.
  expect(await ask(owner, 'PUT', system, edit)).toMatchObject({ status: 409 })
})

it('who buys sees what it costs', async () => {
  const buyer = { name: '采购', permissions: ['goods.purchase.create'] }
  const { ask, owner } = business
  expect(await ask(owner, 'POST', '/system/roles', buyer)).toMatchObject({
    status: 400,
    message: '进货权限需要同时开通「敏感数据 / 价格权限 / 进货价」',
  })
})

/*
 * Tests opening and renaming shops, each test on a fresh business of its own. They check who gains
 * access to a new shop, and that a name is used only once in a business.
 */
import { expect, it } from 'vitest'
import { openTestBusiness } from './testBusiness'

it('whoever opens a shop can go there, and so can the owner', async () => {
  const business = await openTestBusiness()
  const { ask, manager, signIn } = business
  await ask(manager, 'POST', '/system/shops', { name: '三店' })
  for (const [phone, role] of [
    ['13800000001', '超级管理员'],
    ['13800000003', '店长'],
  ] as const) {
    // Signs in again because the shops in an earlier sign-in were read before this one existed.
    const { shops } = (await signIn(phone)).user
    expect(shops.find(({ name }) => name === '三店')?.role.name).toBe(role)
  }
  const clerk = (await signIn('13800000004')).user
  expect(clerk.shops.map(({ name }) => name)).not.toContain('三店')
  await business.server.close()
})

it('no two shops of a business have the same name', async () => {
  const { ask, owner, secondShop, server } = await openTestBusiness()
  const rename = (name: string) => ask(owner, 'PATCH', `/system/shops/${secondShop}`, { name })
  const [{ name = '' } = {}] = owner.user.shops
  // Run one after the other. Creating a second 二店 and taking the first shop's name both fail,
  // while the second shop may be given the name it already has.
  const answers = [
    await ask(owner, 'POST', '/system/shops', { name: '二店' }),
    await rename(name),
    await rename('二店'),
  ]
  expect(answers.map(({ status }) => status)).toEqual([409, 409, 200])
  await server.close()
})

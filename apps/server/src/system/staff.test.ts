/*
 * Tests staff and invitations through the HTTP routes, with one business shared by all tests in
 * the file. Because of that, the order counts: people hired in one test are still there in the
 * next, and each test uses phone numbers of its own. The tests cover the limits of each person's
 * rights, hiring and inviting, what a device learns when it synchronises, locking people out, and
 * keeping an owner. Requests are sent as the owner, manager, clerk or a stranger from another
 * business, and mostly the status of the answer is compared.
 */
import {
  parseListTenantInvitationsResponse,
  parseSystemStaffList,
  type SystemStaff,
} from '@corvane/shared/records'
import { syncPullAnswerSchema } from '@corvane/shared/sync'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { SignedIn } from '../accounts/signIn'
import { openTestBusiness, type TestBusiness } from './testBusiness'

let business: TestBusiness

beforeAll(async () => {
  business = await openTestBusiness()
})

afterAll(() => business.server.close())

/**
 * Read as the owner, whose rights show the whole staff. The parser fails on an answer of the wrong
 * shape, so a refused request can't pass for an empty list.
 */
async function readStaff(): Promise<readonly SystemStaff[]> {
  return parseSystemStaffList(await business.ask(business.owner, 'GET', '/system/staff'))
}

/**
 * Fetches what has changed since `lastPulledAt`; 0 asks for everything. The answer's `until` is
 * the starting point for the next pull.
 */
async function pull(who: SignedIn, lastPulledAt: number) {
  const body = { schemaVersion: 20, lastPulledAt }
  return syncPullAnswerSchema.parse((await business.ask(who, 'POST', '/sync/pull', body)).data)
}

describe('nobody', () => {
  const shopRole = (shopId: string, roleId: string) => ({ shopId, roleId, isDefault: true })
  const colleague = (...shopRoles: readonly object[]) => ({
    phone: '13900000001',
    name: '小张',
    shopRoles,
  })

  it('gives or takes rights that they lack themselves, or reaches into another business', async () => {
    const { ask, owner, manager, clerk, stranger, firstShop, secondShop, roleId } = business
    const strangerShop = stranger.user.shopId
    const strangerRole = stranger.user.shops[0]?.role.id ?? ''
    // Taken before the attempts, to compare with afterwards.
    const staff = await readStaff()

    // Each row holds who asks, the method, the path, the body and the expected status. Lacking
    // rights gives 403, while people, shops and roles of another business give 404, as if they
    // didn't exist. The exception is hiring into a stranger's shop: the owner holds no rights
    // there, so it is a 403.
    const attempts = [
      [clerk, 'GET', '/system/staff', undefined, 403],
      [clerk, 'POST', '/system/staff', colleague(shopRole(firstShop, roleId('salesperson'))), 403],
      [
        manager,
        'POST',
        '/system/staff',
        colleague(shopRole(firstShop, roleId('super_admin'))),
        403,
      ],
      [
        manager,
        'POST',
        '/system/staff',
        colleague(shopRole(secondShop, roleId('salesperson'))),
        403,
      ],
      [manager, 'PATCH', `/system/staff/${owner.user.id}`, { status: 'disabled' }, 403],
      [manager, 'DELETE', `/system/staff/${owner.user.id}`, undefined, 403],
      [
        manager,
        'PUT',
        `/system/staff/${manager.user.id}/shop-roles`,
        { shopRoles: [shopRole(firstShop, roleId('super_admin'))] },
        403,
      ],
      [
        manager,
        'PUT',
        `/system/staff/${manager.user.id}/shop-roles`,
        { shopRoles: [firstShop, secondShop].map((id) => shopRole(id, roleId('manager'))) },
        403,
      ],
      [manager, 'PATCH', `/system/shops/${secondShop}`, { name: '我的' }, 403],
      [owner, 'POST', '/system/staff', colleague(shopRole(strangerShop, roleId('manager'))), 403],
      [owner, 'POST', '/system/staff', colleague(shopRole(firstShop, strangerRole)), 404],
      [stranger, 'PATCH', `/system/staff/${clerk.user.id}`, { name: '小偷' }, 404],
      [stranger, 'DELETE', `/system/staff/${clerk.user.id}`, undefined, 404],
      [
        stranger,
        'PUT',
        `/system/staff/${clerk.user.id}/shop-roles`,
        { shopRoles: [shopRole(strangerShop, strangerRole)] },
        404,
      ],
      [stranger, 'PATCH', `/system/shops/${firstShop}`, { name: '我的' }, 404],
      [stranger, 'GET', `/system/roles/${roleId('manager')}`, undefined, 404],
    ] as const
    for (const [who, method, path, body, status] of attempts) {
      const answer = await ask(who, method, path, body)
      // The message names the request, since a failure in a loop wouldn't show which row it came
      // from.
      expect(answer, `${method} ${path} ${JSON.stringify(body)}`).toMatchObject({ status })
    }
    // A refusal must also come before any write, which the statuses alone wouldn't prove.
    expect(await readStaff()).toEqual(staff)
  })
})

it('a new colleague starts at once, and every device learns of the change', async () => {
  const { ask, owner, hire, signIn, secondShop, firstShop, roleId, announced } = business
  const phone = '13900000002'
  const hired = await hire(phone, 'salesperson', firstShop)
  expect(hired).toMatchObject({
    kind: 'created',
    isExistingUser: false,
    user: { name: '员工2', phone, status: 'pending_password' },
    userShops: [{ shopId: firstShop, roleId: roleId('salesperson'), isDefault: true }],
  })
  // The newcomer can sign in although their status is still pending_password.
  const newcomer = await signIn(phone)
  expect(newcomer.user.shops).toMatchObject([{ id: firstShop, role: { name: '销售员' } }])

  const path = `/system/staff/${newcomer.user.id}/shop-roles`
  const inSecondShop = { shopId: secondShop, roleId: roleId('manager') }
  const inFirstShop = { shopId: firstShop, roleId: roleId('salesperson') }
  // Neither shop is marked as default, so the first shop stays the default although the second is
  // listed before it.
  expect(await ask(owner, 'PUT', path, { shopRoles: [inSecondShop, inFirstShop] })).toMatchObject({
    data: {
      shops: [
        { id: firstShop, isDefault: true },
        { id: secondShop, isDefault: false, role: { name: '店长' } },
      ],
    },
  })

  // Brings the newcomer's device up to date, so that the next pull holds only what the change
  // below causes.
  const { until } = await pull(newcomer, 0)
  // Leaving the first shop takes the default away, and it passes to the only shop that remains.
  await ask(owner, 'PUT', path, { shopRoles: [inSecondShop] })
  const { changes } = await pull(newcomer, until)
  const links = changes.user_shops?.updated ?? []
  expect(links.filter(({ isDeleted }) => !isDeleted)).toMatchObject([
    { userId: newcomer.user.id, shopId: secondShop, isDefault: true },
  ])
  // Two links are reported as deleted, not one. The second shop's link changed from not default to
  // default, which replaces it with a new one, so its old link ends along with the first shop's.
  const left = links.filter(({ isDeleted }) => isDeleted).map(({ shopId }) => shopId)
  // Sorted on both sides, because the order of the links doesn't matter here.
  expect(left.sort()).toEqual([firstShop, secondShop].sort())
  expect(announced.at(-1)).toBe(owner.token)
})

it('who has a business already is invited, until the invitation is withdrawn', async () => {
  const { ask, server, owner, manager, stranger, hire, firstShop, secondShop } = business
  const phone = '13900000003'
  // Registering gives this phone a business of its own, which is why hiring it leads to an
  // invitation.
  await server.register(phone)
  expect(await hire(phone, 'manager', secondShop)).toMatchObject({
    kind: 'invited',
    inviteePhone: phone,
  })
  const listed = await ask(owner, 'GET', '/system/invitations')
  const { invitations } = parseListTenantInvitationsResponse(listed).data
  expect(invitations).toMatchObject([{ inviteePhone: phone, shopRoles: [{ shopId: secondShop }] }])

  const path = `/system/invitations/${invitations[0]?.id}`
  // The stranger isn't told that the invitation exists. The manager belongs to the business but
  // has no rights in the second shop, so for them it is a 403.
  expect(await ask(stranger, 'DELETE', path)).toMatchObject({ status: 404 })
  expect(await ask(manager, 'DELETE', path)).toMatchObject({ status: 403 })
  expect(await ask(owner, 'DELETE', path)).toMatchObject({ status: 200 })
  expect(await ask(owner, 'GET', '/system/invitations')).toMatchObject({
    data: { invitations: [] },
  })

  // The owner's own phone. The empty list of shops is replaced by the real one when the request is
  // put together below.
  const oneself = { phone: '13800000001', name: '老板', shopRoles: [] }
  const shopRoles = [{ shopId: firstShop, roleId: business.roleId('manager'), isDefault: true }]
  expect(await ask(owner, 'POST', '/system/staff', { ...oneself, shopRoles })).toMatchObject({
    status: 409,
    code: 'INVITATION_UPSERT_SELF',
  })
})

it('whoever proves a phone may open a shop of their own, though a stranger has entered it as staff', async () => {
  const { ask, server, owner, hire, firstShop } = business
  const phone = '13900000008'
  // Hired first and never signed in, so at this point the phone is merely an entry made by
  // somebody else.
  await hire(phone, 'manager', firstShop)
  const newcomer = await server.register(phone)
  // Registering must not land the newcomer in the business that entered them. The job becomes an
  // invitation there, which they can take or leave, and they are gone from its staff list.
  expect(newcomer.user.tenantId).not.toBe(owner.user.tenantId)
  expect(await ask(newcomer, 'GET', '/auth/invitations')).toMatchObject({
    data: { invitations: [{ tenantId: owner.user.tenantId, shopRoles: [{ shopId: firstShop }] }] },
  })
  expect((await readStaff()).map((colleague) => colleague.phone)).not.toContain(phone)
})

it('whoever is shut out brings nobody in, neither by an invitation nor at the last moment', async () => {
  const { ask, server, owner, hire, signIn, firstShop, roleId } = business
  const [rogue, friend] = ['13900000005', '13900000006']
  await hire(rogue, 'manager', firstShop)
  const manager = await signIn(rogue)
  // The friend registers, so they have a business and can only be invited.
  const guest = await server.register(friend)
  const bringIn = (phone: string) => {
    const shopRoles = [{ shopId: firstShop, roleId: roleId('manager'), isDefault: true }]
    return ask(manager, 'POST', '/system/staff', { phone, name: '朋友', shopRoles })
  }
  // While the manager is still active the invitation is made, so the last expectation has
  // something to lose.
  expect(await bringIn(friend)).toMatchObject({ data: { kind: 'invited' } })
  const path = `/system/staff/${manager.user.id}`
  // The owner disables the manager while the manager's next request is under way. That request was
  // sent by somebody still allowed in, and must be refused all the same.
  server.whileNextWaits(() => ask(owner, 'PATCH', path, { status: 'disabled' }))
  expect(await bringIn('13900000007')).toMatchObject({ status: 403, code: 'AUTH_USER_DISABLED' })
  // The invitation sent earlier is gone too, although nobody withdrew it.
  expect(await ask(guest, 'GET', '/auth/invitations')).toMatchObject({ data: { invitations: [] } })
})

it('a disabled colleague is locked out until somebody lets them in again', async () => {
  const { ask, owner, clerk } = business
  const path = `/system/staff/${clerk.user.id}`
  // Anybody signed in may read these settings, so the status shows only whether the clerk is let
  // in at all.
  const status = async () => (await ask(clerk, 'GET', '/system/print-settings')).status
  await ask(owner, 'PATCH', path, { status: 'disabled' })
  expect(await status()).toBe(403)
  // The answer says pending_password although active was sent: being let in again brings back the
  // state from before, not a further one.
  expect(await ask(owner, 'PATCH', path, { status: 'active' })).toMatchObject({
    data: { status: 'pending_password' },
  })
  expect(await status()).toBe(200)
})

it('a business keeps an owner who has signed in', async () => {
  const { ask, owner, hire, signIn, firstShop, roleId } = business
  const path = `/system/staff/${owner.user.id}`
  const shopRoles = [{ shopId: firstShop, roleId: roleId('manager') }]
  // The owner gives up their own role for a manager's, the third way besides deletion and
  // disabling to leave the business without an owner.
  const stepDown = () => ask(owner, 'PUT', `${path}/shop-roles`, { shopRoles })
  expect(await ask(owner, 'DELETE', path)).toMatchObject({ status: 409 })
  expect(await ask(owner, 'PATCH', path, { status: 'disabled' })).toMatchObject({ status: 409 })
  expect(await stepDown()).toMatchObject({ status: 409 })
  await hire('13900000004', 'super_admin', firstShop)
  // A second owner has been hired but has never signed in, so they don't count yet.
  expect(await stepDown()).toMatchObject({ status: 409 })
  const heir = await signIn('13900000004')
  // The heir has now signed in and set a password, and with that the first owner is free to step
  // down.
  await ask(heir, 'POST', '/auth/set-password', { password: 'shop2026' })
  expect(await stepDown()).toMatchObject({ status: 200 })
})

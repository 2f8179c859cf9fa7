import { setTimeout } from 'node:timers/promises'
import { generateId } from '@corvane/shared/catalog'
import {
  parseAuthLoginResponseData,
  parseAuthSessionStatusResponse,
  parseListMyInvitationsResponse,
} from '@corvane/shared/records'
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import { takeStamps } from '../database/stamps'
import { createInvitation } from './invitations'
import { readSession } from './sessions'
import type { SignedIn } from './signIn'
import { startTestServer, type TestServer } from './testServer'
import { createUser, dismissUser } from './users'
import { withCaller, withPermission } from './withCaller'

let server: TestServer
let owner: SignedIn
let stranger: SignedIn
let clerk: SignedIn

beforeAll(async () => {
  server = await startTestServer((http, database) => {
    http.get(
      '/who',
      withCaller(database, (caller) => caller),
    )
    http.get(
      '/staff',
      withPermission(database, ['settings.staff.view'], () => []),
    )
  })
  owner = await server.register('13800000001')
  stranger = await server.register('13800000002')
  clerk = await hire('13800000003')
})

afterAll(() => server.close())

const ask = (path: string, { token }: SignedIn, shopId?: string) =>
  server.ask('GET', path, { token, ...(shopId && { headers: { 'x-shop-id': shopId } }) })
const status = async (who: SignedIn) =>
  parseAuthSessionStatusResponse(await ask('/api/auth/session/status', who)).data

/** A salesperson in the owner's shop. */
async function hire(phone: string): Promise<SignedIn> {
  const { tenantId, shopId } = owner.user
  const shopRoles = [{ shopId, roleId: await roleId('salesperson'), isDefault: true }]
  await server.database.transaction((sql) =>
    createUser(sql, { tenantId, name: '小李', phone, shopRoles }),
  )
  return signIn(phone)
}

async function signIn(phone: string): Promise<SignedIn> {
  const body = { phone, code: await server.receiveCode(phone) }
  return parseAuthLoginResponseData(await server.ask('POST', '/api/auth/sms/login', { body }))
}

async function roleId(code: string): Promise<string> {
  const [role] = await server.database.query<{ readonly id: string }>(
    'select id from roles where tenant_id = $1 and code = $2',
    [owner.user.tenantId, code],
  )
  return role?.id ?? 'none'
}

describe('a request', () => {
  it('is made in a shop of the user, whatever shop it names', async () => {
    const { id: userId, tenantId, shopId } = clerk.user
    const known = { userId, tenantId, shopId, isSuperAdmin: false }
    expect(await ask('/who', clerk)).toMatchObject({ status: 200, data: known })
    expect(await ask('/who', clerk, shopId)).toMatchObject({ status: 200, data: known })
    expect(await ask('/who', clerk, stranger.user.shopId)).toMatchObject({
      status: 403,
      code: 'AUTH_UNAUTHORIZED',
    })
    // The device must still learn which shops are left.
    expect(await ask('/api/auth/profile', clerk, stranger.user.shopId)).toMatchObject({
      data: { user: { shopId } },
    })
  })

  it('needs the permission that its route asks for', async () => {
    expect(await ask('/staff', owner)).toMatchObject({ status: 200, data: [] })
    expect(await ask('/staff', clerk)).toMatchObject({
      status: 403,
      code: 'AUTH_UNAUTHORIZED',
      message: '您没有「设置 / 员工管理 / 查看」权限，请联系管理员开通。',
    })
  })

  it('needs a live session', async () => {
    const session = await signIn('13800000002')
    expect(await server.ask('GET', '/who')).toMatchObject({ status: 401, code: 'AUTH_REQUIRED' })
    await server.ask('POST', '/api/auth/logout', { token: session.token })
    expect(await ask('/who', session)).toMatchObject({ status: 401, code: 'AUTH_EXPIRED' })
    expect(await ask('/who', stranger)).toMatchObject({ status: 200 })

    const forgotten = await signIn('13800000002')
    const longAgo = "update session set used_at = now() - interval '91 days' where user_id = $1"
    await server.database.query(longAgo, [stranger.user.id])
    expect(await ask('/who', forgotten)).toMatchObject({ status: 401, code: 'AUTH_EXPIRED' })
    stranger = await signIn('13800000002')
  })

  it('shares the question for its user with those that arrive together', async () => {
    const query = vi.spyOn(server.database, 'query')
    const tokens = ['invented', owner.token, clerk.token]
    const members = await Promise.all(tokens.map((each) => readSession(server.database, each)))
    expect(members.map((each) => each?.userId)).toEqual([undefined, owner.user.id, clerk.user.id])
    expect(query).toHaveBeenCalledOnce()
    query.mockRestore()
  })

  it('of a disabled user wipes the device, but signing in does not', async () => {
    const phone = '13800000004'
    const fired = await hire(phone)
    await server.database.query("update users set status = 'disabled' where id = $1", [
      fired.user.id,
    ])
    expect(await ask('/who', fired)).toMatchObject({ status: 403, code: 'AUTH_USER_DISABLED' })
    const body = { phone, code: await server.receiveCode(phone) }
    expect(await server.ask('POST', '/api/auth/sms/login', { body })).toMatchObject({
      status: 401,
      code: 'AUTH_USER_DISABLED',
    })
  })
})

it('a device learns when its user may do something else, and only then', async () => {
  const before = await status(clerk)
  expect(before.tenantFeatureFlags).toMatchObject({ voiceInputEnabled: true })
  await signIn('13800000003')
  expect(await status(clerk)).toEqual(before)

  const manager = await roleId('manager')
  await server.database.transaction(async (sql) => {
    const stamp = await takeStamps(sql, owner.user.tenantId, 1)
    await sql.query('update user_shops set role_id = $1, last_modified = $2 where user_id = $3', [
      manager,
      stamp,
      clerk.user.id,
    ])
  })
  expect((await status(clerk)).permissionsRevision).not.toBe(before.permissionsRevision)
})

describe('an invitation', () => {
  const phone = '13800000005'

  async function invite(invited = phone): Promise<string> {
    const { id: inviterId, tenantId, shopId } = owner.user
    const shopRoles = [{ shopId, roleId: await roleId('salesperson'), isDefault: true }]
    return server.database.transaction((sql) =>
      createInvitation(sql, { tenantId, inviterId, phone: invited, name: '小王', shopRoles }),
    )
  }
  const respond = (id: string, response: 'accept' | 'decline', { token }: SignedIn) =>
    server.ask('POST', `/api/auth/invitations/${id}/${response}`, { token })

  it('brings the user into the business, and a dismissal back to their own', async () => {
    const guest = await server.register(phone)
    const id = await invite()
    const listed = parseListMyInvitationsResponse(await ask('/api/auth/invitations', guest))
    expect(listed.data.invitations).toMatchObject([
      { id, inviteePhone: phone, shopRoles: [{ shopName: '我的店铺', roleName: '销售员' }] },
    ])
    expect((await status(guest)).pendingInvitationsCount).toBe(1)

    expect(await respond(id, 'accept', guest)).toMatchObject({ data: { accepted: true } })
    // Signing in anew is what makes the device change its data.
    expect(await ask('/who', guest)).toMatchObject({ status: 401, code: 'AUTH_EXPIRED' })
    const employed = await signIn(phone)
    expect(employed.user).toMatchObject({
      id: guest.user.id,
      tenantId: owner.user.tenantId,
      isSuperAdmin: false,
      shops: [{ id: owner.user.shopId }],
    })

    // Even if the business had locked them out, and they sign in at that very moment.
    const { id: userId } = guest.user
    await server.database.query("update users set status = 'disabled' where id = $1", [userId])
    const dismissal = server.database.transaction(async (sql) => {
      await dismissUser(sql, owner.user.tenantId, userId)
      await setTimeout(1_000)
    })
    const back = await signIn(phone)
    await dismissal
    expect(back.user).toEqual(guest.user)
    expect(await ask('/who', back)).toMatchObject({ status: 200 })
    expect(await ask('/who', employed)).toMatchObject({ status: 401 })
  })

  it('is answered by the invited phone alone, once', async () => {
    const id = await invite('13800000002')
    expect(await respond(id, 'accept', clerk)).toMatchObject({
      status: 403,
      code: 'INVITATION_PHONE_MISMATCH',
    })
    expect(await respond(id, 'decline', stranger)).toMatchObject({ data: { declined: true } })
    for (const gone of [id, generateId(), 'x']) {
      expect(await respond(gone, 'accept', stranger)).toMatchObject({
        status: 404,
        code: 'INVITATION_NOT_FOUND',
      })
    }
  })

  it('gives no rights that its sender has lost since', async () => {
    const guest = await server.register('13800000006')
    const { tenantId, shopId } = owner.user
    const setRole = async (code: string) =>
      server.database.query('update user_shops set role_id = $1 where user_id = $2', [
        await roleId(code),
        clerk.user.id,
      ])
    await setRole('manager')
    const shopRoles = [{ shopId, roleId: await roleId('manager'), isDefault: true }]
    const invitation = { tenantId, inviterId: clerk.user.id, phone: '13800000006', name: '小李' }
    const id = await server.database.transaction((sql) =>
      createInvitation(sql, { ...invitation, shopRoles }),
    )
    const readOpen = async () =>
      parseListMyInvitationsResponse(await ask('/api/auth/invitations', guest)).data.invitations
    expect(await readOpen()).toMatchObject([{ id }])
    await setRole('salesperson')
    expect(await readOpen()).toEqual([])
    expect(await respond(id, 'accept', guest)).toMatchObject({ status: 404 })
  })

  it('does not take an owner away from a staff', async () => {
    const { tenantId, shopId, id: inviterId } = stranger.user
    const shopRoles = [{ shopId, roleId: stranger.user.shops[0]?.role.id ?? '', isDefault: true }]
    const id = await server.database.transaction((sql) =>
      createInvitation(sql, { tenantId, inviterId, phone: '13800000001', name: '老板', shopRoles }),
    )
    expect(await respond(id, 'accept', owner)).toMatchObject({
      status: 409,
      code: 'INVITATION_TARGET_TENANT_NOT_EMPTY',
    })
  })
})

it('a deleted account is gone from every device, its phone can register again', async () => {
  const remove = ({ token }: SignedIn) => server.ask('DELETE', '/api/auth/account', { token })
  expect(await remove(owner)).toMatchObject({ status: 409 })
  expect(await remove(clerk)).toMatchObject({ status: 200 })
  expect(await ask('/who', clerk)).toMatchObject({ status: 403, code: 'AUTH_USER_DELETED' })
  const anew = await server.register('13800000003')
  expect(anew.user.id).not.toBe(clerk.user.id)
})

/*
 * Runs the session operations against a test server and a local database opened anew for each
 * test, with the device's storage replaced by the testDevice module. Two users are registered
 * once, and signIn replays the answers they got, so their tokens serve in many tests. The needs
 * object is rebuilt for each test, and its sync requests fail by default, so a stored sale remains
 * unsent and has to be set aside, asked about or wiped. The tests then look at who is signed in,
 * whose data the device holds and what the user was told.
 */
import type { Database } from '@nozbe/watermelondb'
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { startTestServer, type TestServer } from '../../../../server/src/accounts/testServer'
import { createHints } from '../../../../server/src/hints/hints'
import { addSystemRoutes } from '../../../../server/src/system/systemRoutes'
import { wipeDatabase } from '../../database/objectLayer/wipe'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { usePurchasePricingConfigStore } from '../settings/purchasePricing'
import { systemApiClient } from '../settings/systemApi'
import { loadTenantSettings } from '../settings/tenantSettings'
import { hostValues, keyValue } from '../testDevice'
import { api, type SignInAnswer } from './authApi'
import { getSessionUser, INITIAL_AUTH_STATE, needsFirstPassword, useAuthStore } from './authState'
import { type SessionUser, secureStorage } from './credentials'
import { getLocalDataOwner, setLocalDataOwner } from './dataOwner'
import { setInitialPassword } from './firstPassword'
import { createHeartbeat } from './heartbeat'
import { restoreSession } from './restoreSession'
import type { SessionNeeds } from './sessionNeeds'
import { refreshUserProfile } from './sessionUser'
import { login, loginWithSms, registerWithSms } from './signIn'
import { finishInterruptedWipe, logout, wipeRevokedAccess } from './signOut'
import { switchShop } from './switchShop'
import { isPostLoginSyncPending } from './syncGate'
import { offerWorkSetAside } from './workSetAside/offerWorkSetAside'
import { setAsideUnsentWork } from './workSetAside/workSetAside'

// Vitest hoists these mocks above the imports, so the session modules already load with the
// replacements.
vi.mock('../../platform/deviceSecrets', () => import('../testDevice'))
vi.mock('../../platform/keyValue', () => import('../testDevice'))
vi.mock('../../platform/randomId', () => ({ randomId: () => crypto.randomUUID() }))
vi.mock('../../platform/runtimeConfigModule', () => import('../testDevice'))

const [LI, WANG] = ['13800000001', '13800000002']

let server: TestServer
let database: Database
let needs: SessionNeeds
let answers: Readonly<Record<string, SignInAnswer>>
/** What the user answers when asked whether unsent work may be given up. */
let mayDelete: boolean
/**
 * Picks the second button when mayDelete is true and the first one otherwise. An alert without
 * buttons is answered with null.
 */
const showAlert = vi.fn<SessionNeeds['showAlert']>(
  async ({ buttons }) => buttons?.[mayDelete ? 1 : 0] ?? null,
)
const removeFiles = vi.fn<SessionNeeds['removeFiles']>(async () => {})
const requestSync = vi.fn<SessionNeeds['sync']['requestSync']>()

beforeAll(async () => {
  server = await startTestServer((http, serverDatabase) =>
    addSystemRoutes(http, serverDatabase, createHints(serverDatabase, http.log)),
  )
  hostValues.apiBaseUrl = server.url
  // Kept for the whole file: signIn hands out these same answers, tokens included, each time one
  // of the two signs in.
  answers = { [LI]: await server.register(LI), [WANG]: await server.register(WANG) }
})

afterAll(() => server.close())

beforeEach(async () => {
  database = await openTestDatabase()
  await secureStorage.clearAll()
  // The key-value store outlives a test. An owner mark left behind could make the first sign-in of
  // the next test look like a change of owner.
  await keyValue.remove('local-data-owner')
  useAuthStore.setState(INITIAL_AUTH_STATE)
  vi.clearAllMocks()
  // Being offline is the default, so a logout cannot upload the sale that a test has stored.
  requestSync.mockRejectedValue(new Error('设备离线'))
  mayDelete = false
  // Signing out does nothing at the server here. The real call would end the session behind the
  // kept answers, and a later signIn would hand out a dead token.
  needs = {
    api: { ...api, logout: async () => {} },
    sync: {
      requestSync,
      haltSync: () => {},
      reinitializeSync: () => {},
      whenIdle: async () => {},
      hasEverSynced: () => true,
    },
    keyValue,
    showAlert,
    getDatabase: () => database,
    removeFiles,
  }
})

/** With an answer that the server gave earlier: its session stays open there. */
const signIn = (phone: string, answer = async () => {}) => {
  // The given promise is awaited before the answer is returned, so a test can decide which of two
  // sign-ins gets its answer first.
  const smsLogin = async () => {
    await answer()
    return answers[phone] ?? expect.fail(`${phone} is not registered`)
  }
  return loginWithSms({ ...needs, api: { ...api, smsLogin } }, phone, '0000')
}
const restart = () => {
  // Only the state in memory is reset. Secure storage and the owner mark stay, as they do when the
  // process ends.
  useAuthStore.setState(INITIAL_AUTH_STATE)
  return restoreSession(needs)
}
/**
 * The order belongs to the tenant of whoever is signed in at the call, so a sign-in has to come
 * first. Later tests look for its number, XS1, in the alerts.
 */
const sell = () =>
  storeRows(database, {
    sales_orders: [{ bill_no: 'XS1', tenant_id: getSessionUser()?.tenantId ?? '' }],
  })
/**
 * Every shop keeps its role, but with sales.view as the only permission. The copies leave the
 * given user unchanged.
 */
const mayOnlyLook = (user: SessionUser): SessionUser => {
  const seeing = (role: SessionUser['shops'][number]['role']) => {
    return { ...role, permissions: ['sales.view'] }
  }
  return { ...user, shops: user.shops.map((shop) => ({ ...shop, role: seeing(shop.role) })) }
}
/** A promise and what fulfils it. */
function hold() {
  let release = () => {}
  // A promise runs its executor at once, so release is already the real resolver when hold
  // returns.
  const held = new Promise<void>((resolve) => {
    release = resolve
  })
  return { held, release }
}

const countSales = () => database.get('sales_orders').query().fetchCount()

it('keeps what could not be sent through the sign-in of others, until its seller is back', async () => {
  await signIn(LI)
  await sell()
  await logout(needs)
  // The logout tried to upload first. That request was rejected, which leaves the order to be set
  // aside.
  expect(requestSync).toHaveBeenLastCalledWith('post_write')

  await signIn(WANG)
  await offerWorkSetAside(needs)
  // Zero even after the offer: the device was emptied for WANG, and LI's order is not brought back
  // for somebody else.
  expect(await countSales()).toBe(0)
  expect(await getLocalDataOwner(needs)).toMatchObject({ userId: getSessionUser()?.id })
  await logout(needs)
  await signIn(LI)
  await offerWorkSetAside(needs)
  expect(await countSales()).toBe(1)
  // Neither user was asked or told anything: LI's order simply returns, so the count goes from 0
  // back to 1.
  expect(showAlert).not.toHaveBeenCalled()
})

it('whoever has lost the right to what they left on the device reads who can send it', async () => {
  await signIn(LI)
  await sell()
  await logout(needs)
  await signIn(WANG)
  await logout(needs)
  await signIn(LI)
  const user = getSessionUser() ?? expect.fail('Nobody is signed in')
  // The rights are taken away in the auth store alone, after the sign-in, so the offer has to
  // decide by the user held there.
  useAuthStore.setState({ user: mayOnlyLook(user) })
  await offerWorkSetAside(needs)
  expect(showAlert.mock.lastCall?.[0].message).toMatch(/^您(.|\n)*XS1(.|\n)*请店长或超级管理员/)
  expect(await countSales()).toBe(0)
})

it('work that was refused for a right goes out when the user has got it back', async () => {
  await signIn(LI)
  await sell()
  const user = getSessionUser() ?? expect.fail('Nobody is signed in')
  const getProfile = vi.fn(async () => user)
  needs = { ...needs, api: { ...needs.api, getProfile } }
  const beat = createHeartbeat(needs)
  // The first beat reads the full rights. The last beat of this test will find exactly the same
  // ones, so a comparison with them alone would show no change.
  await beat()
  getProfile.mockResolvedValue(mayOnlyLook(user))
  // Plays the part of a refused upload: the order is set aside and the tables are emptied, so a
  // later count of 1 can only come from an offer.
  const refuse = async () => {
    await setAsideUnsentWork(database, user.id)
    await wipeDatabase(database)
  }
  await refuse()
  // Two offers at the same time must bring the order back once: the count is 1 and no alert
  // appears.
  await Promise.all([offerWorkSetAside(needs), offerWorkSetAside(needs)])
  expect([await countSales(), showAlert.mock.calls.length]).toEqual([1, 0])
  // The device hears later than the server that the right is gone.
  await refuse()
  await offerWorkSetAside(needs)
  expect(showAlert.mock.lastCall?.[0].message).toMatch(/请店长或超级管理员/)
  // Offering again while the right is still missing stays silent: the order remains aside and the
  // total of alerts stays at 1.
  await offerWorkSetAside(needs)
  expect([await countSales(), showAlert.mock.calls.length]).toEqual([0, 1])

  // It is back before the next heartbeat, which finds at the server what it knew.
  getProfile.mockResolvedValue(user)
  await beat()
  await offerWorkSetAside(needs)
  // The order is back, and the single alert is still the one from the refusal.
  expect([await countSales(), showAlert.mock.calls.length]).toEqual([1, 1])
})

it('an owner’s work waits for an owner: a manager reads whom to ask', async () => {
  await signIn(LI)
  const { id, tenantId, shopId, shops } = getSessionUser() ?? expect.fail('Nobody is signed in')
  await sell()
  await logout(needs)
  await signIn(WANG)
  // Stored after WANG's sign-in, because that sign-in empties the tables. The rows give LI a name
  // and the super_admin role, which the expected message depends on.
  await storeRows(database, {
    users: [{ id, name: '李老板', status: 'active' }],
    roles: [{ id: 'owner', code: 'super_admin' }],
    user_shops: [{ user_id: id, role_id: 'owner' }],
  })
  const manager = getSessionUser() ?? expect.fail('Nobody is signed in')
  const role = { id: 'manager', name: '店长', permissions: ['settings.staff.edit'] }
  // WANG's account is moved into LI's tenant and shop as a manager, in memory only. Without that
  // the two would have no business in common.
  const user = { ...manager, tenantId, shopId, shops: shops.map((shop) => ({ ...shop, role })) }
  useAuthStore.setState({ user })
  await offerWorkSetAside(needs)
  const message = showAlert.mock.lastCall?.[0].message
  expect(message).toMatch(/请李老板、其他超级管理员在这台设备上登录后上传/)
  expect(await countSales()).toBe(0)
})

it('a disabled account is refused, and the work of the one before stays on the device', async () => {
  await signIn(LI)
  await sell()
  await logout(needs)
  const setStatus = (status: string) =>
    server.database.query(
      'update users set status = $1 where id = (select user_id from account where phone = $2)',
      [status, WANG],
    )
  // Changed directly in the server's database, before the code is asked for and the sign-in is
  // tried.
  await setStatus('disabled')
  const code = await server.receiveCode(WANG)
  // Goes to the server with a real code, since the replayed answers of signIn could never be
  // refused.
  await expect(loginWithSms(needs, WANG, code)).rejects.toThrow('该账号已被禁用')
  // The account is shared by the whole file, so it has to be active again for the tests that
  // follow.
  await setStatus('active')
  // The refusal came before any local data was reset, so LI's order is still in the table.
  expect(await countSales()).toBe(1)
})

it('only the last of two sign-ins counts, whichever answer comes first', async () => {
  const { held, release } = hold()
  // LI's answer is held back until WANG is signed in. When it arrives its session is in the past,
  // and it may change neither the auth store nor secure storage.
  const first = signIn(LI, () => held)
  await signIn(WANG)
  release()
  // This resolves: being overtaken is not an error for whoever called the first sign-in.
  await first
  expect(getSessionUser()).toMatchObject({ phone: WANG })
  expect(await secureStorage.getUser()).toMatchObject({ phone: WANG })
})

it('who signs in while the device is emptied for somebody else synchronises after that', async () => {
  await signIn(LI)
  await sell()
  await logout(needs)
  const { held, release } = hold()
  // Emptying the device waits for the synchronisation to be idle, so holding this promise stops
  // WANG's sign-in in the middle of the reset.
  const whenIdle = vi.fn(() => held)
  const reinitializeSync = vi.fn()
  needs = { ...needs, sync: { ...needs.sync, whenIdle, reinitializeSync } }
  // Forgets the post_write request of the logout, so the exact list of calls below covers the two
  // sign-ins alone.
  requestSync.mockClear()
  const first = signIn(WANG)
  await vi.waitFor(() => expect(whenIdle).toHaveBeenCalled())
  const second = signIn(LI)
  // As far as it gets by itself.
  await Promise.race([second, new Promise((resolve) => setTimeout(resolve, 50))])
  release()
  await Promise.all([first, second])
  expect(getSessionUser()).toMatchObject({ phone: LI })
  // One request, from LI's sign-in. WANG's was overtaken and must not ask for a sync of its own.
  expect(requestSync.mock.calls).toEqual([['post_sms_login']])
  expect(requestSync).toHaveBeenCalledAfter(reinitializeSync)
  expect(isPostLoginSyncPending()).toBe(true)
  await offerWorkSetAside(needs)
  expect(await countSales()).toBe(1)
})

it('a sign-out that takes long does not end the session of the next user', async () => {
  await signIn(LI)
  await sell()
  const { held, release } = hold()
  // Only the first request hangs. The forced logout ends the session while the slow one is still
  // waiting for its upload.
  requestSync.mockReturnValueOnce(held)
  const slowLogout = logout(needs)
  await vi.waitFor(() => expect(requestSync).toHaveBeenLastCalledWith('post_write'))
  await logout(needs, { mode: 'forced' })
  await signIn(WANG)
  release()
  await slowLogout
  expect(getSessionUser()).toMatchObject({ phone: WANG })
  // The slow logout goes on last and must not clear the credentials that WANG's sign-in has stored
  // since.
  expect(await secureStorage.getToken()).toBe(getSessionUser()?.token)
})

it('a sign-in that could not mark whose data this is leaves no session for the next start', async () => {
  // Reading and removing still work and only writing fails, so the sign-in gets as far as marking
  // the owner.
  const full = { ...keyValue, set: () => Promise.reject(new Error('存储空间不足')) }
  needs = { ...needs, keyValue: full }
  await expect(signIn(LI)).rejects.toThrow('存储空间不足')
  expect(getSessionUser()).toBeUndefined()
  expect(await secureStorage.getUser()).toBeUndefined()
})

it('a start after a crash during the sign-in shows nobody the records of somebody else', async () => {
  await signIn(LI)
  const li = getSessionUser()
  // Credentials without an owner mark are what a crash between the two writes leaves behind. The
  // restart then marks the stored user as the owner.
  await keyValue.remove('local-data-owner')
  await restart()
  expect(getSessionUser()).toEqual(li)
  expect(await getLocalDataOwner(needs)).toMatchObject({ userId: li?.id })

  // Now the mark names somebody else, so the restart clears the stored credentials instead of
  // showing the data.
  await setLocalDataOwner(needs, { userId: 'wang', tenantId: 'other' })
  await restart()
  expect(getSessionUser()).toBeUndefined()
  expect(await secureStorage.getUser()).toBeUndefined()
})

it('whoever registered by SMS still has to set a password after a restart, and then signs in with it', async () => {
  const phone = '13800000003'
  await registerWithSms(needs, { phone, code: await server.receiveCode(phone) })
  expect(isPostLoginSyncPending()).toBe(true)
  await restart()
  // The restart has emptied the auth store, so this answer comes from the stored user.
  expect(needsFirstPassword(getSessionUser())).toBe(true)
  await setInitialPassword(needs, 'shop2026')
  expect(needsFirstPassword(getSessionUser())).toBe(false)
  // Uses the real api in place of the stub, so the session ends at the server too before the
  // password is tried.
  await logout({ ...needs, api })
  expect(isPostLoginSyncPending()).toBe(false)
  await expect(login(needs, phone, 'shop2025')).rejects.toThrow('用户名或密码错误')
  await login(needs, phone, 'shop2026')
  expect(needsFirstPassword(getSessionUser())).toBe(false)
})

it('the user stays in the shop they switched to, whatever shop the server thinks of first', async () => {
  await signIn(LI)
  await api.createShopInTenant({ name: '二店' })
  // Until this refresh the local user does not know the new shop, and its id could not be found
  // below.
  await refreshUserProfile(needs)
  const second = getSessionUser()?.shops.find(({ name }) => name === '二店')?.id ?? 'none'

  await sell()
  // mayDelete is still false, so the first button is chosen and the switch is called off.
  expect(await switchShop(needs, second)).toBe(false)
  expect(showAlert.mock.lastCall?.[0].message).toContain('未同步本地改动')
  mayDelete = true
  expect(await switchShop(needs, second)).toBe(true)
  expect(showAlert.mock.lastCall?.[0].message).toContain('销售单 XS1')
  // The second attempt was confirmed, so the switch went through and the unsent order was given
  // up.
  expect(await countSales()).toBe(0)

  await restart()
  // The profile names a shop of the server's choice. The user's own shop has to survive it,
  // because it is still among the shops of the profile.
  await createHeartbeat(needs)()
  expect(getSessionUser()).toMatchObject({ shopId: second, token: answers[LI]?.token })
  expect(await secureStorage.getUser()).toEqual(getSessionUser())
})

it("a shop's pricing rule kept offline reaches the server, under that shop alone", async () => {
  await signIn(WANG)
  const user = getSessionUser() ?? expect.fail('Nobody is signed in')
  const rule = { markupRatePercent: 30, tailDigit: 8 } as const
  const { applyConfigForSession, markPendingForScope } = usePurchasePricingConfigStore.getState()
  applyConfigForSession(user.tenantId, user.shopId, rule)
  // Marked as pending, the rule has to be sent up when the settings load, and not be replaced by
  // what the server has.
  markPendingForScope(user.tenantId, user.shopId)
  await loadTenantSettings(user)
  expect(await systemApiClient.purchasePricing.fetch()).toEqual({ ...rule, configured: true })

  await api.createShopInTenant({ name: '二店' })
  await refreshUserProfile(needs)
  const second = getSessionUser()?.shops.find(({ name }) => name === '二店')?.id ?? 'none'
  // Names the second shop for this one request, while the session itself stays in the first shop.
  const headers = { 'x-shop-id': second }
  expect(await systemApiClient.purchasePricing.fetch({ headers })).toMatchObject({
    configured: false,
  })
})

it('rights that could not be read are asked for again at the next heartbeat', async () => {
  await signIn(LI)
  const getProfile = vi.fn(api.getProfile).mockRejectedValueOnce(new Error('offline'))
  const beat = createHeartbeat({ api: { ...api, getProfile } })
  await beat()
  await beat()
  await beat()
  // Three beats but two reads: the first read fails, the second beat repeats it with success, and
  // the third needs none.
  expect(getProfile).toHaveBeenCalledTimes(2)
})

it('a revoked account leaves nothing to read; a wipe that fails keeps the owner and is finished later', async () => {
  await signIn(LI)
  await sell()
  // Throws as getDatabase does while the database isn't open, so the wipe fails at the
  // wipeDatabase step.
  const closed = () => {
    throw new Error('closed')
  }
  await expect(wipeRevokedAccess({ ...needs, getDatabase: closed }, 'revoked')).rejects.toThrow(
    'Local session data reset failed: wipeDatabase:closed',
  )
  expect(await secureStorage.getUser()).toBeUndefined()
  // The credentials are gone but the mark stays, because the records it speaks of are still on the
  // device.
  expect(await getLocalDataOwner(needs)).toBeDefined()

  // A picture that cannot be removed does not hold the wipe up: it still reports true, the sale is
  // gone and the owner mark with it.
  removeFiles.mockRejectedValueOnce(new Error('a picture is open'))
  expect(await finishInterruptedWipe(needs)).toBe(true)
  expect(await countSales()).toBe(0)
  expect(await getLocalDataOwner(needs)).toBeUndefined()

  await signIn(LI)
  await sell()
  await wipeRevokedAccess({ ...needs, getDatabase: closed }, 'revoked').catch(() => {})
  // LI is the owner as before, so no change of owner is seen. The unfinished wipe alone makes this
  // sign-in empty the device.
  await signIn(LI)
  expect(await countSales()).toBe(0)
  // The sign-in has completed the wipe, so nothing is left to finish.
  expect(await finishInterruptedWipe(needs)).toBe(false)
})

import { parseAuthLoginResponseData } from '@corvane/shared/records'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { SignedIn } from './signIn'
import { startTestServer, type TestServer } from './testServer'

const PHONE = '13800000001'
const [OLD, NEW] = ['dress2026', 'skirt2027']

let server: TestServer
let owner: SignedIn

beforeAll(async () => {
  server = await startTestServer()
  owner = await server.register(PHONE)
})

beforeEach(async () => {
  await server.database.execute('delete from attempt')
  owner = parseAuthLoginResponseData(await reset(OLD))
})

afterAll(() => server.close())

const login = (password: string) =>
  server.ask('POST', '/api/auth/login', { body: { username: PHONE, password } })
const smsLogin = (code: string) =>
  server.ask('POST', '/api/auth/sms/login', { body: { phone: PHONE, code } })
const post = (body: object, token = '') =>
  server.ask('POST', '/api/auth/reset-password', { body: { phone: PHONE, ...body }, token })
const profile = ({ token }: SignedIn) => server.ask('GET', '/api/auth/profile', { token })

async function reset(newPassword: string, token?: string) {
  return post({ code: await server.receiveCode(PHONE), newPassword }, token)
}

it('a new password signs in who has the phone, and out who knew the old one', async () => {
  const clerk = parseAuthLoginResponseData(await login(OLD))
  const answer = await reset(NEW)
  const signedIn = parseAuthLoginResponseData(answer)
  expect(signedIn).toMatchObject({ needsPasswordSetup: false, user: owner.user })
  expect(await profile(signedIn)).toMatchObject({ status: 200 })
  for (const ended of [owner, clerk]) {
    expect(await profile(ended)).toMatchObject({ status: 401, code: 'AUTH_EXPIRED' })
  }
  expect(await login(OLD)).toMatchObject({ status: 401, code: 'AUTH_INVALID_CREDENTIALS' })
  expect(await login(NEW)).toMatchObject({ status: 200, data: { needsPasswordSetup: false } })
  // Had none when this file began.
  expect(await server.database.query('select status from users')).toEqual([{ status: 'active' }])
})

it('the device that changes the password keeps its session, and there is no other', async () => {
  expect(await reset(NEW, owner.token)).toMatchObject({ status: 200, data: { token: owner.token } })
  expect(await profile(owner)).toMatchObject({ status: 200 })
  expect(await server.database.query('select from session')).toHaveLength(1)
  const other = await server.register('13800000002')
  const signedIn = parseAuthLoginResponseData(await reset(OLD, other.token))
  expect(signedIn.token).not.toBe(other.token)
  expect(await profile(signedIn)).toMatchObject({ status: 200 })
  await server.ask('POST', '/api/auth/logout', { token: other.token })
})

it('whoever signs in with the old password while it is changed stays out', async () => {
  const code = await server.receiveCode(PHONE)
  server.whileNextWaits(() => post({ code, newPassword: NEW }))
  expect(await login(OLD)).toMatchObject({ status: 401, code: 'AUTH_INVALID_CREDENTIALS' })
  expect(await server.database.query('select from session')).toHaveLength(1)
})

it('a code serves once, be it for a new password or for signing in', async () => {
  const code = await server.receiveCode(PHONE)
  const twice = await Promise.all([NEW, NEW].map((newPassword) => post({ code, newPassword })))
  expect(twice.map(({ status }) => status).sort()).toEqual([200, 401])
  expect(await smsLogin(code)).toMatchObject({ status: 401 })

  const next = await server.receiveCode(PHONE)
  expect(await smsLogin(next)).toMatchObject({ status: 200 })
  expect(await post({ code: next, newPassword: OLD })).toMatchObject({ status: 401 })
  expect(await login(NEW)).toMatchObject({ status: 200 })
})

it('the code can be guessed as often as at sign-in, and both count', async () => {
  const code = await server.receiveCode(PHONE)
  const wrong = code === '0000' ? '1111' : '0000'
  await smsLogin(wrong)
  await server.database.query("update attempt set count = 9 where subject like 'code for%'")
  expect(await post({ code: wrong, newPassword: NEW })).toMatchObject({ status: 401 })
  expect(await post({ code, newPassword: NEW })).toMatchObject({ status: 429 })
  expect(await smsLogin(code)).toMatchObject({ status: 429 })
  expect(await login(OLD)).toMatchObject({ status: 200 })
})

it('devices that signed in with the old password guess as strangers from then on', async () => {
  const body = { username: PHONE, password: OLD, deviceId: 'clerk' }
  expect(await server.ask('POST', '/api/auth/login', { body })).toMatchObject({ status: 200 })
  await post({ code: await server.receiveCode(PHONE), newPassword: NEW, deviceId: 'counter' })
  await server.database.query("update attempt set count = 1000 where subject like 'any password%'")
  const signIn = async (deviceId: string) =>
    (await server.ask('POST', '/api/auth/login', { body: { ...body, password: NEW, deviceId } }))
      .status
  expect([await signIn('clerk'), await signIn('counter')]).toEqual([429, 200])
})

it('only who has the code learns whether a phone has an account', async () => {
  const phone = '13800000003'
  const body = { phone, code: await server.receiveCode(phone), newPassword: NEW }
  const guess = { ...body, code: body.code === '0000' ? '1111' : '0000' }
  const refused = { status: 401, success: false, message: '验证码错误或已过期' }
  expect(await post(guess)).toMatchObject(refused)
  expect(await post(guess)).toEqual(await post({ ...guess, phone: PHONE }))
  expect(await post(body)).toMatchObject({ status: 401, message: '该手机号尚未注册，请先注册' })
  // Who has none may go on with it.
  expect(await server.ask('POST', '/api/auth/sms/register', { body })).toMatchObject({
    status: 200,
  })
})

it('who is disabled gets no new password, and their devices still learn that they are', async () => {
  const setStatus = (status: string) =>
    server.database.query('update users set status = $1 where id = $2', [status, owner.user.id])
  await setStatus('disabled')
  expect(await reset(NEW)).toMatchObject({ status: 401, code: 'AUTH_USER_DISABLED' })
  expect(await profile(owner)).toMatchObject({ status: 403, code: 'AUTH_USER_DISABLED' })
  await setStatus('active')
  expect(await login(OLD)).toMatchObject({ status: 200 })
})

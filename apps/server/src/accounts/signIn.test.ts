/*
 * Signs in, registers and guesses over HTTP against one test server, then looks into its database
 * for what was stored or counted. The server and its tables are shared by the whole run, so
 * attempts counted in one test are still there in the next. Tests therefore take phones of their
 * own or empty the attempt table first. Instead of waiting for limits and lifetimes to pass, they
 * change counts and times by SQL. Within a describe block the order matters, because later tests
 * use the account, password or known device that earlier ones left behind.
 */
import { get, type IncomingMessage } from 'node:http'
import { type PlainRecord, snakeToCamel } from '@corvane/shared/records'
import { parseSyncRecord, SYNCED_TABLES } from '@corvane/shared/sync'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { hashInTurn } from './doorQueue'
import { accessForStrangers } from './strangers'
import { startTestServer, type TestServer } from './testServer'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})

afterAll(() => server.close())

const login = (username: string, password: string) =>
  server.ask('POST', '/api/auth/login', { body: { username, password } })
const smsLogin = (phone: string, code: string) =>
  server.ask('POST', '/api/auth/sms/login', { body: { phone, code } })

describe('registering', () => {
  it('opens a business that has all a first sale needs', async () => {
    const { user, needsPasswordSetup } = await server.register('13800000001')
    expect(needsPasswordSetup).toBe(true)
    expect(user).toMatchObject({ isSuperAdmin: true, phone: '13800000001' })
    expect(user.shops).toMatchObject([{ id: user.shopId, isDefault: true }])

    const rows = await readRows(user.tenantId)
    // Not every table has a name column, so a row is known by its code or sku where the name is
    // missing.
    const named = (table: string) =>
      rows.filter((row) => row.table === table).map(({ row }) => row.name ?? row.code ?? row.sku)
    expect(named('colors')).toEqual(['均色', '不分色'])
    expect(named('sizes')).toEqual(['均码', '不分码'])
    expect(named('product_categories')).toEqual(['未分类'])
    expect(named('products')).toEqual(['库存'])
    expect(named('product_skus')).toEqual(['库存__默认'])
    expect(named('customers')).toEqual(['散户'])
    expect(named('roles')).toEqual(['超级管理员', '店长', '销售员'])

    for (const { table, row } of rows) {
      // The database writes its columns in snake case while the sync schema expects camel case.
      // Every first row must parse, since the devices will receive exactly these.
      const record = Object.entries(row).map(([name, value]) => [snakeToCamel(name), value])
      expect(() => parseSyncRecord(table, Object.fromEntries(record))).not.toThrow()
    }
    // No two rows may share a stamp, not even across tables. One insert of three rows whose first
    // stamp is 41 gives them 41, 42 and 43.
    const stamps = rows.map(({ row }) => row.last_modified)
    expect(new Set(stamps).size).toBe(stamps.length)
  })

  it('happens once for a phone, and a refused code still signs in', async () => {
    const phone = '13800000002'
    const body = { phone, code: await server.receiveCode(phone) }
    const register = () => server.ask('POST', '/api/auth/sms/register', { body })
    // Both requests carry the same code and may both find it right. Spending it deletes its row,
    // which only one of them can do, so just one business is opened. Its name ends in the phone's
    // last four digits, here 0002.
    const answers = await Promise.all([register(), register()])
    expect(answers.filter(({ success }) => success)).toHaveLength(1)
    const opened = "select id from tenants where name = '用户0002的店铺'"
    expect(await server.database.query(opened)).toHaveLength(1)

    const code = await server.receiveCode(phone)
    // A confirmed account is noticed before the code is spent, so the same code is still there for
    // the sign-in that follows.
    const again = await server.ask('POST', '/api/auth/sms/register', { body: { phone, code } })
    expect(again).toMatchObject({ status: 409, code: 'ALREADY_EXISTS' })
    expect(await smsLogin(phone, code)).toMatchObject({ status: 200 })
  })

  /** Everything a pull would bring, in the order in which it was written. */
  async function readRows(tenantId: string) {
    const rows: { table: string; row: PlainRecord }[] = []
    for (const [table, columns] of Object.entries(SYNCED_TABLES)) {
      // A table without a tenant_id column is matched by its own id instead, which is how the
      // tenant's own row is found.
      const owner = 'tenant_id' in columns ? 'tenant_id' : 'id'
      const found = await server.database.query<PlainRecord>(
        `select * from ${table} where ${owner} = $1 order by last_modified`,
        [tenantId],
      )
      rows.push(...found.map((row) => ({ table, row })))
    }
    return rows
  }
})

describe('an SMS code', () => {
  const phone = '13800000003'

  beforeAll(() => server.register(phone))

  it('serves once and not for long', async () => {
    const code = await server.receiveCode(phone)
    expect(await smsLogin(phone, code)).toMatchObject({ status: 200 })
    expect(await smsLogin(phone, code)).toMatchObject({ status: 401 })

    const late = await server.receiveCode(phone)
    // Ages the stored code instead of waiting five minutes. The lookup wants expires_at later than
    // now, so an expired code gets the same answer as a wrong one.
    await server.database.query("update sms_code set expires_at = now() - interval '1 second'")
    expect(await smsLogin(phone, late)).toMatchObject({
      status: 401,
      message: '验证码错误或已过期',
    })
  })

  it('can be guessed ten times a day from one address, which keeps nobody else out', async () => {
    const signIn = async (address: string, code: string, deviceId?: string) => {
      const headers = { 'x-forwarded-for': address }
      const body = { phone, code, deviceId }
      return (await server.ask('POST', '/api/auth/sms/login', { body, headers })).status
    }
    const [stranger, elsewhere] = ['203.0.113.7', '203.0.113.8']
    const code = await server.receiveCode(phone)
    const wrong = code === '0000' ? '1111' : '0000'
    await signIn(stranger, wrong)
    // An update reaches only rows that exist, hence the wrong guess before it. With nine counted,
    // one of the two simultaneous guesses is the tenth and is compared (401), the other is the
    // eleventh and is refused (429). Which comes first is open, so the answers are sorted.
    await server.database.query("update attempt set count = 9 where subject like 'code for%'")
    const last = await Promise.all([signIn(stranger, wrong), signIn(stranger, wrong)])
    expect(last.sort()).toEqual([401, 429])
    // The count is checked before the code is compared, so even the right code is refused here.
    // The other address has a count of its own, and its success makes "counter" a known device.
    expect(await signIn(stranger, code)).toBe(429)
    expect(await signIn(elsewhere, code, 'counter')).toBe(200)

    // Thirty is the most for one phone from all strangers together, so a new device is now refused
    // at any address. The known device gets in even from the address that used up its guesses.
    await server.database.query("update attempt set count = 30 where subject like 'any code%'")
    const next = await server.receiveCode(phone)
    expect(await signIn(elsewhere, next, 'new')).toBe(429)
    expect(await signIn(stranger, next, 'counter')).toBe(200)
  })

  it('is never locked by strangers who guess while there is none', async () => {
    await server.database.execute('delete from attempt; delete from sms_code')
    // Twenty-five is well over the limit of ten, but without a stored code the answer is given
    // before anything is counted. The owner's real code is then accepted.
    await Promise.all(Array.from({ length: 25 }, () => smsLogin(phone, '0000')))
    expect(await smsLogin(phone, await server.receiveCode(phone))).toMatchObject({ status: 200 })
  })

  it('is sent once a minute, whichever server process is asked', async () => {
    await server.receiveCode(phone)
    const send = { body: { phone } }
    // The pause between two messages is counted in the database, so a second server knows of the
    // code that the first one sent.
    const other = await server.startAnother()
    expect(await other.ask('POST', '/api/auth/sms/send', send)).toMatchObject({
      status: 429,
      message: '验证码已发送，请一分钟后再试',
    })
    await other.close()
  })

  it('still reaches a phone for which somebody asks who has asked too often', async () => {
    // With 100 already counted for this address, the next request is one too many. It is refused
    // before the phone's one-minute pause is counted, so the phone can be sent a code as soon as
    // the address is free again.
    await server.database.execute(`delete from attempt;
      insert into attempt values ('sms from 127.0.0.1', 100, now() + interval '1 day')`)
    const send = () => server.ask('POST', '/api/auth/sms/send', { body: { phone } })
    expect(await send()).toMatchObject({ status: 429 })
    await server.database.execute("delete from attempt where subject like 'sms from%'")
    expect(await send()).toMatchObject({ status: 200 })
  })

  it('signs nobody in who has no account', async () => {
    // The code is right, so the answer may say that the phone has no account. Whoever has a wrong
    // code hears only that the code is wrong.
    const code = await server.receiveCode('13800000004')
    expect(await smsLogin('13800000004', code)).toMatchObject({
      status: 401,
      message: '该手机号尚未注册，请先注册',
    })
  })
})

describe('a password', () => {
  const phone = '13800000005'
  let token: string

  beforeAll(async () => {
    token = (await server.register(phone)).token
  })

  const setPassword = (password: string) =>
    server.ask('POST', '/api/auth/set-password', { body: { password }, token })

  it('is chosen once and then signs in, however the phone is written', async () => {
    expect(await setPassword('abcdefgh')).toMatchObject({ status: 400, message: '密码需包含数字' })
    expect(await setPassword('dress2026')).toMatchObject({ status: 200, data: {} })
    // The first answer may have been lost on the way.
    expect(await setPassword('dress2026')).toMatchObject({ status: 200 })
    expect(await setPassword('other2026')).toMatchObject({ status: 409 })

    expect(await login('138 0000 0005', 'dress2026')).toMatchObject({
      status: 200,
      data: { needsPasswordSetup: false, user: { phone } },
    })
    // Joining the two tables without a condition pairs every account with every session, so one
    // search covers all their columns. It would prove nothing if either table were empty, but the
    // registration and the sign-in above have filled both.
    const stored = await server.database.query('select * from account, session')
    expect(JSON.stringify(stored)).not.toContain('dress2026')
    expect(JSON.stringify(stored)).not.toContain(token)
  })

  it.each([
    ['wrong password', phone, 'dress2025'],
    ['unknown phone', '13800000009', 'dress2026'],
    ['unknown name', "' or 1=1 --", 'dress2026'],
  ])('%s: the answer does not tell which', async (_, username, password) => {
    // The whole answer is compared, so a difference in any field would show. The last name is no
    // phone number at all and is turned away before any account is looked up.
    expect(await login(username, password)).toEqual({
      status: 401,
      success: false,
      code: 'AUTH_INVALID_CREDENTIALS',
      message: '用户名或密码错误',
    })
  })

  it('can be guessed ten times in a quarter of an hour', async () => {
    await login(phone, 'dress2026')
    // Ten wrong guesses use up the count, after which the right password is refused too. Moving
    // forgotten_at into the past stands for the quarter of an hour going by.
    await Promise.all(Array.from({ length: 10 }, () => login(phone, 'guess')))
    expect(await login(phone, 'dress2026')).toMatchObject({ status: 429, code: 'AUTH_USER_LOCKED' })
    await server.database.query("update attempt set forgotten_at = now() - interval '1 second'")
    expect(await login(phone, 'dress2026')).toMatchObject({ status: 200 })
  })

  it('is chosen for the first time whatever strangers have guessed', async () => {
    const { token: owner } = await server.register('13800000012')
    // These guesses are aimed at an account that has no password yet. Its owner sets one with the
    // session token, which the login count must not prevent.
    await Promise.all(Array.from({ length: 10 }, () => login('13800000012', 'guess')))
    const request = { body: { password: 'dress2026' }, token: owner }
    expect((await server.ask('POST', '/api/auth/set-password', request)).status).toBe(200)
  })

  it('is taken from a known device, and from other addresses, while strangers guess', async () => {
    const signIn = async (address: string, deviceId: string, password = 'dress2026') => {
      const headers = { 'x-forwarded-for': address }
      const body = { username: phone, password, deviceId }
      return (await server.ask('POST', '/api/auth/login', { body, headers })).status
    }
    // All of one home.
    const shared = '2001:db8::'
    // The first success stores the hash of "counter" among the account's devices, which is what
    // makes it known later on.
    expect(await signIn(shared, 'counter')).toBe(200)
    // The fourth groups run from 00 to 99 in hexadecimal, all below 0x100, so these addresses
    // share their first 56 bits with the home's and count as one. The address with 100 in that
    // group lies just outside and has a count of its own.
    const guesses = Array.from({ length: 10 }, (_, n) =>
      signIn(`2001:db8:0:${n}${n}::1`, `${n}`, 'guess'),
    )
    await Promise.all(guesses)
    expect(await signIn(shared, 'new')).toBe(429)
    expect(await signIn(shared, 'counter')).toBe(200)
    expect(await signIn('2001:db8:0:100::1', 'newer')).toBe(200)
    // Now the total of all strangers is used up as well, so a fresh address no longer helps. The
    // known device is limited too: ten wrong passwords of its own lock it out.
    await server.database.query("update attempt set count = 1000 where subject like 'any%'")
    expect(await signIn('203.0.113.7', 'newest')).toBe(429)
    for (let n = 0; n < 10; n += 1) await signIn(shared, 'counter', 'guess')
    expect(await signIn(shared, 'counter')).toBe(429)
  })
})

it('nobody waits until a name without end has been read', async () => {
  // This character is three bytes long and becomes eighteen under NFKC, so 30,000 bytes would grow
  // to 180,000 characters. The request has to be refused for its size.
  expect(await login('ﷺ'.repeat(10_000), 'dress2026')).toMatchObject({ status: 413 })
})

it('whoever guesses from many networks keeps no shop waiting', async () => {
  await server.database.execute('delete from attempt')
  const phone = '13800000011'
  const { token } = await server.register(phone)
  await server.ask('POST', '/api/auth/set-password', { body: { password: 'dress2026' }, token })
  const signIn = async (address: string, username: string, deviceId?: string) => {
    const body = { username, password: 'dress2026', deviceId }
    const headers = { 'x-forwarded-for': address }
    return (await server.ask('POST', '/api/auth/login', { body, headers })).status
  }
  let answered = 0
  const guesses = Array.from({ length: 40 }, async (_, n) => {
    // Forty guesses come from eight addresses, five from each. Adding 10 to n keeps two digits at
    // the end, so every name has the eleven digits of a mobile number.
    await signIn(`203.0.113.${n % 8}`, `139000000${n + 10}`)
    answered += 1
  })
  // Waits for the first answer, so that the crowd is surely being served when the owner arrives.
  // If fewer than 30 guesses are answered by the time both sign-ins are through, the owner didn't
  // have to stand behind them all.
  await Promise.race(guesses)
  expect(await signIn('198.51.100.7', phone, 'counter')).toBe(200)
  expect(await smsLogin(phone, await server.receiveCode(phone))).toMatchObject({ status: 200 })
  expect(answered).toBeLessThan(30)
  await Promise.all(guesses)
})

it('however many ask from one network, the next waits for one question of theirs', async () => {
  const asked: string[] = []
  // Replaces the real query by one that only notes the order in which questions reach the
  // database.
  const query = async (question: string) => {
    asked.push(question)
    return []
  }
  const accessFrom = accessForStrangers({ ...server.database, query })
  const crowd = ['a', 'b', 'c'].map((question) => accessFrom('203.0.113.1').query(question))
  await Promise.all([...crowd, accessFrom('203.0.113.2').query('other')])
  // The other network asked last but comes second: the crowd's questions go one at a time, so only
  // "a" was ahead of it.
  expect(asked).toEqual(['a', 'other', 'b', 'c'])
})

it('whom a full door turns away has tried nothing, and may ask for a code again at once', async () => {
  await server.database.execute('delete from attempt')
  const phone = '13800000013'
  // The promise runs its function at once, so open is already the real one when the crowd below is
  // made.
  let open = () => {}
  const opened = new Promise<void>((resolve) => {
    open = resolve
  })
  // These jobs hold their places until open is called. They fill the server's own queue because it
  // runs in this process and shares the module's state.
  const crowd = Array.from({ length: 82 }, () => hashInTurn(0, () => opened))
  const askForCode = () => server.ask('POST', '/api/auth/sms/send', { body: { phone } })
  expect([await login(phone, 'dress2026'), await askForCode()]).toMatchObject([
    { status: 503 },
    { status: 503 },
  ])
  open()
  await Promise.all(crowd)
  // Rows may remain, but none with a count above zero: being turned away at the door costs no
  // attempt.
  expect(await server.database.query('select from attempt where count > 0')).toEqual([])
  expect([await askForCode(), await askForCode()]).toMatchObject([{ status: 200 }, { status: 429 }])
  const sent = await server.database.query("select count from attempt where subject like 'sms to%'")
  // Of three requests for a code, one met the full door, one was sent and one came within the
  // pause. Only the one that was sent counts towards the phone's daily share.
  expect(sent).toEqual([{ count: 1 }])
})

describe('the outbox', () => {
  it.each([
    ['open on this machine', 200, '127.0.0.1:PORT', {}],
    ['open on this machine by its name', 200, 'localhost:PORT', {}],
    ['closed to a tunnel from another address', 404, '192.0.2.7:PORT', {}],
    ['closed to a tunnel from another port', 404, 'localhost:1', {}],
    ['closed to a proxy', 404, 'localhost:PORT', { 'x-forwarded-for': '203.0.113.7' }],
    ['closed to a proxy that says nothing', 404, 'localhost:PORT', { connection: 'close' }],
    ['closed to a page that calls this machine its own', 404, 'shop.example:PORT', {}],
  ])('is %s', async (_, status, name, others) => {
    // PORT becomes the port the server really listens on, so only the named difference can close
    // the outbox. Opening it takes a Host that means this machine with this port, and no sign of a
    // proxy in the headers.
    const headers = { host: name.replace('PORT', new URL(server.url).port), ...others }
    const answer = await new Promise<IncomingMessage>((resolve, reject) => {
      get(`${server.url}/sms-outbox`, { headers }, resolve).on('error', reject)
    })
    // Nobody reads the body, so it is drained; otherwise the response would never end and its
    // connection would stay occupied.
    answer.resume()
    expect(answer.statusCode).toBe(status)
  })
})

/*
 * Connects real WebSockets to test servers and checks who hears of a write and who doesn't. A
 * device greets with its token, waits for `ready`, and then collects whatever arrives; the tests
 * announce writes directly through `hints` and count the messages. `ready` is the first of them,
 * so a length of 2 means one hint and a length of 1 none.
 */
import { once } from 'node:events'
import { generateId } from '@corvane/shared/catalog'
import { ENDPOINTS, parseAuthLoginResponseData } from '@corvane/shared/records'
import { parseJpushSyncHintPayload, shouldAcceptJpushSyncHint } from '@corvane/shared/sync'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { SignedIn } from '../accounts/signIn'
import { type OtherServer, startTestServer, type TestServer } from '../accounts/testServer'
import { createUser } from '../accounts/users'
import { addHintRoutes, NOT_SIGNED_IN } from './hintRoutes'
import { createHints, type Hints } from './hints'

let server: TestServer
let hints: Hints

beforeAll(async () => {
  server = await startTestServer((http, database) => {
    // Kept from the server's setup, so that a test can announce a write without storing anything.
    hints = createHints(database, http.log)
    addHintRoutes(http, database, hints)
  })
})

afterAll(() => server.close())

interface Device {
  readonly socket: WebSocket
  /** Everything that it was sent. */
  readonly messages: unknown[]
}

async function connect(greeting: unknown, { url }: OtherServer = server): Promise<Device> {
  const socket = new WebSocket(url.replace('http', 'ws') + ENDPOINTS.hints.root)
  const messages: unknown[] = []
  // Listens before the socket is open, so no early message is missed. The list keeps growing after
  // `connect` has returned.
  socket.on('message', (message) => messages.push(JSON.parse(String(message))))
  await once(socket, 'open')
  socket.send(JSON.stringify(greeting))
  return { socket, messages }
}

/**
 * The server enters a device in its hints before it sends `ready`, so any write announced after
 * this wait can reach it.
 */
async function connectAs({ token }: SignedIn, to?: OtherServer): Promise<Device> {
  const device = await connect({ token }, to)
  await vi.waitFor(() => expect(device.messages).toEqual([{ type: 'ready' }]))
  return device
}

/** A salesperson in the owner's shop. */
async function hire(phone: string, { user }: SignedIn): Promise<SignedIn> {
  // The new user joins the owner's tenant and takes over the owner's role in each shop; the phone
  // number then serves to sign in.
  const { tenantId } = user
  await server.database.transaction((sql) =>
    createUser(sql, {
      tenantId,
      name: '小李',
      phone,
      shopRoles: user.shops.map(({ id, role }) => ({
        shopId: id,
        roleId: role.id,
        isDefault: true,
      })),
    }),
  )
  return signInAgain(phone)
}

/**
 * Each sign-in brings a session and a token of its own. That is what makes the owner's tablet
 * another device than the owner's phone.
 */
async function signInAgain(phone: string): Promise<SignedIn> {
  const body = { phone, code: await server.receiveCode(phone) }
  return parseAuthLoginResponseData(await server.ask('POST', '/api/auth/sms/login', { body }))
}

it("a write is told to the business's other devices, whichever server they use, and not to the one that wrote", async () => {
  const owner = await server.register('13800000001')
  const stranger = await server.register('13800000002')
  const clerk = await hire('13800000003', owner)
  const { tenantId } = owner.user
  const otherServer = await server.startAnother()
  const ownersPhone = await connectAs(owner, otherServer)
  const ownersTablet = await connectAs(await signInAgain('13800000001'))
  const clerksPhone = await connectAs(clerk)
  const strangersPhone = await connectAs(stranger)

  // The owner's phone holds this token and is the writer. The tablet has the same user but another
  // token, so it must hear of the write.
  hints.announce({ tenantId, token: owner.token })
  await vi.waitFor(() => {
    for (const { messages } of [clerksPhone, ownersTablet]) expect(messages).toHaveLength(2)
  })
  const hint = parseJpushSyncHintPayload(ownersTablet.messages[1])
  // Older devices ask themselves whether they may listen, too.
  expect(hint && shouldAcceptJpushSyncHint(hint, { tenantId, userId: owner.user.id })).toBe(true)
  // Comes soon after the first write of the same tenant, so it may be held back until the pause of
  // half a second is over; `waitFor` bridges that.
  hints.announce({ tenantId, token: clerk.token })
  await vi.waitFor(() => expect(ownersPhone.messages).toHaveLength(2))
  // Still `ready` and the first hint: the clerk's own write isn't told to the clerk's phone.
  expect(clerksPhone.messages).toHaveLength(2)
  expect(strangersPhone.messages).toHaveLength(1)
  await otherServer.close()
})

it('only a signed-in device hears anything', async () => {
  // A token without a session, a greeting without a token, and one that is no object: the first
  // fails at the session lookup, the others at the schema.
  for (const greeting of [{ token: 'guessed' }, { userId: generateId() }, 'hello']) {
    const { socket, messages } = await connect(greeting)
    const [code] = await once(socket, 'close')
    expect(code).toBe(NOT_SIGNED_IN)
    expect(messages).toEqual([])
  }
})

it('a stranger fills no log with what is too long to be a greeting', async () => {
  const log = vi.spyOn(process.stderr, 'write')
  // 5,000 characters exceed the route's `maxPayload` of 4096 bytes, so the socket is ended before
  // any greeting is read. The spy is set before, to catch what is written meanwhile.
  const { socket } = await connect('x'.repeat(5_000))
  await once(socket, 'close')
  expect(log).not.toHaveBeenCalled()
  log.mockRestore()
})

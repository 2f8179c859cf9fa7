import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../accounts/testServer'
import { addSyncRoutes } from '../sync/syncRoutes'
import { makeCaller, makeCustomer, pushOf } from '../sync/testRows'
import { addMiniProgramRoutes } from './miniProgramRoutes'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer((http, database) => {
    addMiniProgramRoutes(http, database, 'https://shop.example/mini?from=qr')
    addSyncRoutes(http, database, { announce: () => {}, connect: () => () => {} })
  })
})

afterAll(() => server.close())

it('binds the customer who accepts an invitation, until the shop ends it', async () => {
  const { token, user } = await server.register('13800000001')
  const caller = makeCaller({ userId: user.id, tenantId: user.tenantId, shopId: user.shopId })
  const customer = makeCustomer(caller)
  const body = pushOf({ customers: [customer] })
  await server.ask('POST', '/api/sync/push', { token, body })
  const path = `/api/system/wechat-mp/customers/${customer.id}/binding`
  const ask = async (method: string) => (await server.ask(method, path, { token })).data
  const accept = (inviteUrl: string) => {
    const invitation = new URL(inviteUrl).searchParams.get('invitation')
    return server.ask('POST', '/api/wechat-mp/bindings', { body: { token: invitation } })
  }
  const inviteUrl = expect.stringMatching(
    /^https:\/\/shop\.example\/mini\?from=qr&invitation=.{40}/,
  )
  const first = await ask('GET')
  expect(first).toEqual({
    isFollowing: false,
    isAuthorized: false,
    authorizedAt: null,
    inviteUrl,
  })
  const urlOf = (binding: unknown) => Object(binding).inviteUrl
  expect(await accept(urlOf(first))).toMatchObject({ data: { customerName: '王芳' } })
  expect(await accept(urlOf(first))).toMatchObject({ status: 404 })
  expect(await ask('GET')).toMatchObject({ isAuthorized: true, inviteUrl: null })

  const again = await ask('DELETE')
  expect(again).toMatchObject({ isAuthorized: false, inviteUrl })
  expect(await ask('POST')).toMatchObject({ inviteUrl })
  expect(await accept(urlOf(again))).toMatchObject({ status: 404 })

  const stranger = await server.register('13800000002')
  expect(await server.ask('GET', path, { token: stranger.token })).toMatchObject({ status: 404 })
})

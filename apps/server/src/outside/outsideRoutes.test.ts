import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../accounts/testServer'
import { addOutsideRoutes } from './outsideRoutes'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer(addOutsideRoutes)
})

afterAll(() => server.close())

it.each([
  ['GET', '/api/asr/stream'],
])('%s %s says that the service is not there yet', async (method, path) => {
  // More than the server takes from anybody: it must not wait for it.
  const body = method === 'POST' ? { image: 'x'.repeat(2_000_000) } : undefined
  expect(await server.ask(method, path, { body })).toMatchObject({
    status: 503,
    success: false,
    code: 'SERVICE_UNAVAILABLE',
  })
})

it('there is no newer bundle', async () => {
  expect(await server.ask('GET', '/hot-updater/app-version/ios/1.0/production/0/0')).toEqual({
    status: 200,
    success: true,
    data: null,
  })
})

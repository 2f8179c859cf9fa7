/*
 * Starts a test server with the outside routes and checks that a phone's question for a newer
 * bundle is answered with success and no data.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../accounts/testServer'
import { addOutsideRoutes } from './outsideRoutes'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer(addOutsideRoutes)
})

afterAll(() => server.close())

it('there is no newer bundle', async () => {
  expect(await server.ask('GET', '/hot-updater/app-version/ios/1.0/production/0/0')).toEqual({
    status: 200,
    success: true,
    data: null,
  })
})

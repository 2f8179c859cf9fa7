import { expect, it } from 'vitest'
import { createHttp } from './createHttp'
import { addRuntimeConfigRoute } from './runtimeConfig'

it('tells a page its version and whether it is in production', async () => {
  const http = createHttp()
  addRuntimeConfigRoute(http, 'production')
  expect((await http.inject('/runtime-config.json')).json()).toEqual({
    environment: 'production',
    requestTimeoutMs: expect.any(Number),
    appVersion: expect.stringMatching(/^\d+\.\d+\.\d+$/),
    buildNumber: expect.any(Number),
  })
})

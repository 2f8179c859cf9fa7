import { expect, it } from 'vitest'
import { createHttp } from './createHttp'
import { addRuntimeConfigRoute } from './runtimeConfig'

it('tells a page its version, whether it is in production, and where users find help', async () => {
  const http = createHttp()
  const customerServiceUrl = 'https://work.example/kf'
  addRuntimeConfigRoute(http, { environment: 'production', customerServiceUrl })
  expect((await http.inject('/runtime-config.json')).json()).toEqual({
    environment: 'production',
    requestTimeoutMs: expect.any(Number),
    customerServiceKfUrl: customerServiceUrl,
    appVersion: expect.stringMatching(/^\d+\.\d+\.\d+$/),
    buildNumber: expect.any(Number),
  })
})

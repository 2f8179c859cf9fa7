import { expect, it } from 'vitest'
import { createHttp } from './createHttp'
import { addRuntimeConfigRoute } from './runtimeConfig'

it.each([
  ['production', 'production'],
  [undefined, 'development'],
])('tells a page its version and that CORVANE_ENV=%s means %s', async (setting, environment) => {
  const http = createHttp()
  addRuntimeConfigRoute(http, setting)
  expect((await http.inject('/runtime-config.json')).json()).toEqual({
    environment,
    requestTimeoutMs: expect.any(Number),
    appVersion: expect.stringMatching(/^\d+\.\d+\.\d+$/),
    buildNumber: expect.any(Number),
  })
})

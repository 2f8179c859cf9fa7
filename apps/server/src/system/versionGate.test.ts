/*
 * Runs the version gate on a bare server with one route under /api/ and one outside it, sending
 * requests with a new, an old and no version.
 */
import { expect, it } from 'vitest'
import { createHttp } from '../http/createHttp'
import { readSettings } from '../settings'
import { addVersionGate } from './versionGate'

const environment = {
  CORVANE_ANDROID_MIN_VERSION: '2.0',
  CORVANE_FORCE_UPDATE_MESSAGE: '请升级',
}
const policy = { minVersion: '2.0', message: '请升级' }

it('an application that is too old learns what to install, and gets nothing else', async () => {
  const http = createHttp()
  addVersionGate(http, readSettings(environment).versions)
  http.get('/api/sales', () => 'sales')
  http.get('/page', () => 'page')
  // Without a version neither header is sent, not even the platform.
  const ask = async (url: string, version?: string) => {
    const headers = version && { 'x-app-platform': 'android', 'x-app-version': version }
    return http.inject({ url, headers: headers || {} })
  }
  const wall = { success: false, code: 'CLIENT_VERSION_TOO_OLD', data: policy }
  // The minimum itself is let in: 2.0.0 counts as equal to 2.0.
  expect((await ask('/api/sales', '2.0.0')).body).toBe('sales')
  expect((await ask('/page')).body).toBe('page')
  for (const version of ['1.9.9', undefined]) {
    const answer = await ask('/api/sales', version)
    expect(answer.statusCode).toBe(426)
    expect(answer.json()).toMatchObject(wall)
  }
  // These requests name no version and still get an answer, since the route is marked
  // forAnyVersion.
  const path = '/api/system/app-version-policy?platform='
  expect((await ask(`${path}android`)).json()).toEqual({ success: true, data: policy })
  // No minimum is set for this platform, so only the message is left.
  expect((await ask(`${path}ios`)).json()).toEqual({ success: true, data: { message: '请升级' } })
})

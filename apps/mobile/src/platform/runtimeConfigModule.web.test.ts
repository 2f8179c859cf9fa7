import { afterEach, expect, test, vi } from 'vitest'
import { expo } from '../../app.json'
import { prepareHostValues, readHostValues } from './runtimeConfigModule.web'

const { texts } = vi.hoisted(() => ({ texts: new Map<string, string>() }))

vi.mock('./keyValue', () => ({
  keyValue: {
    get: async (key: string) => texts.get(key) ?? null,
    set: async (key: string, text: string) => void texts.set(key, text),
  },
}))

afterEach(() => vi.unstubAllGlobals())

test('a page belongs to the server it came from, without a network too, and has a version of its own', async () => {
  vi.stubGlobal('window', { location: { origin: 'https://shop.example' } })
  const answers = vi.fn(async () =>
    Response.json({ environment: 'production', appVersion: '99.0.0' }),
  )
  vi.stubGlobal('fetch', answers)
  const expected = {
    environment: 'production',
    appVersion: expo.version,
    buildNumber: expect.any(Number),
    apiBaseUrl: 'https://shop.example',
  }
  await prepareHostValues()
  expect(readHostValues()).toEqual(expected)

  vi.resetModules()
  const restarted = await import('./runtimeConfigModule.web')
  answers.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await restarted.prepareHostValues()
  expect(restarted.readHostValues()).toEqual(expected)
})

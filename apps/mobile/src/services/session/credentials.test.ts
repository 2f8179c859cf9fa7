import { beforeEach, expect, it, vi } from 'vitest'
import { clerk, deviceSecrets } from '../testDevice'
import { secureStorage } from './credentials'

vi.mock('../../platform/deviceSecrets', () => import('../testDevice'))

const moved = { ...clerk, token: 'token-a', shopId: '9d0f3c52-6f0e-4a53-9b13-0d6f4f9b3f09' }

beforeEach(async () => {
  await secureStorage.setAuthCredentials('token-a', clerk)
})

it('keeps the shop that the user has switched to', async () => {
  await secureStorage.setUser(moved)
  expect(await secureStorage.getUser()).toEqual(moved)
})

it('a late change of the user brings no session back and touches no other', async () => {
  // Not awaited, so that `clearAll` is called while the change is under way. Calls run in order:
  // the user is written first, then removed.
  const change = secureStorage.setUser(moved)
  await Promise.all([change, secureStorage.clearAll()])
  expect(await secureStorage.getUser()).toBeUndefined()

  await secureStorage.setAuthCredentials('token-b', clerk)
  // `moved` still carries `token-a` while `token-b` is stored, so the write is refused.
  await expect(secureStorage.setUser(moved)).rejects.toThrow()
  expect(await secureStorage.getUser()).toEqual({ ...clerk, token: 'token-b' })
})

it('goes on after the browser has cleared its data under the running application, until it is ended', async () => {
  await deviceSecrets.remove('session')
  expect(await secureStorage.getUser()).toEqual({ ...clerk, token: 'token-a' })
  // The read above has also written the remembered user back.
  expect(await deviceSecrets.get('session')).toContain('token-a')
  await secureStorage.clearAll()
  expect(await secureStorage.getUser()).toBeUndefined()
})

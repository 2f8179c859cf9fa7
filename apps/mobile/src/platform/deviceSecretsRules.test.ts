/*
 * Checks the order of calls on a storage whose writes take 5 ms and whose removals are immediate.
 * Out of order, the removal would find nothing and the token would be stored after it.
 */
import { expect, test } from 'vitest'
import { inCallOrder } from './deviceSecretsRules'

test('a sign-out right after a sign-in leaves nothing behind, also when the call before it failed', async () => {
  const texts = new Map<string, string>()
  const slow = () => new Promise((resolve) => setTimeout(resolve, 5))
  const storage = inCallOrder({
    get: async (name) => texts.get(name) ?? null,
    set: async (name, text) => {
      await slow()
      if (text === '') throw new Error('refused')
      texts.set(name, text)
      return true
    },
    remove: async (name) => void texts.delete(name),
  })

  // None of the three is awaited yet, so the later two queue up behind one that fails.
  const refused = storage.set('user', '')
  const signIn = storage.set('token', 'secret')
  const signOut = storage.remove('token')
  await expect(refused).rejects.toThrow('refused')
  await Promise.all([signIn, signOut])
  expect(await storage.get('token')).toBeNull()
})

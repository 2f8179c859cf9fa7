/*
 * Runs the encrypted storage with real encryption over shelves in memory, whose maps the tests
 * inspect and empty directly. Two storages over the same shelves act as two tabs, or as a page
 * that was loaded again, since the shelves are all they share.
 */
import { expect, test } from 'vitest'
import { createEncryptedStorage, type EncryptedText, type Shelf } from './encryptedStorage'

interface MemoryShelf<Item> extends Shelf<Item> {
  readonly items: Map<string, Item>
}

function createShelf<Item>(): MemoryShelf<Item> {
  const items = new Map<string, Item>()
  return {
    items,
    read: async (name) => items.get(name),
    replace: async (name, replace) => {
      // No await lies between reading and writing, which gives the single step that `Shelf` asks
      // for.
      const next = replace(items.get(name))
      if (next === undefined) items.delete(name)
      else items.set(name, next)
      return next
    },
  }
}

function createShelves() {
  return { keys: createShelf<CryptoKey>(), texts: createShelf<EncryptedText>() }
}

test('a text comes back whole, lies encrypted, and its key never leaves the browser', async () => {
  const shelves = createShelves()
  const user = JSON.stringify({ name: '王小明', shops: '店'.repeat(4000) })
  await createEncryptedStorage(shelves).set('user', user)

  expect(await createEncryptedStorage(shelves).get('user')).toBe(user)
  const kept = shelves.texts.items.get('user')
  // The property name is plain ASCII, so it would show up here if the bytes were the JSON itself.
  expect(new TextDecoder().decode(kept?.bytes)).not.toContain('name')
  const [key] = shelves.keys.items.values()
  expect(key?.extractable).toBe(false)
})

test('two tabs that start at once on a fresh browser share one key', async () => {
  const shelves = createShelves()
  const tabs = [createEncryptedStorage(shelves), createEncryptedStorage(shelves)] as const
  // Both may find no key and generate one each; the shelf keeps the first. Reading across the tabs
  // then fails if either had encrypted under its own losing key.
  await Promise.all([tabs[0].set('token', 'secret'), tabs[1].set('user', 'Wang')])
  expect([await tabs[1].get('token'), await tabs[0].get('user')]).toEqual(['secret', 'Wang'])
})

test('a text whose key is gone reads as absent and is removed', async () => {
  const shelves = createShelves()
  const storage = createEncryptedStorage(shelves)
  await storage.set('token', 'secret')
  shelves.keys.items.clear()
  expect(await storage.get('token')).toBeNull()
  expect(shelves.texts.items.size).toBe(0)
})

test('reading an unreadable text does not remove the one that has just replaced it', async () => {
  const shelves = createShelves()
  const storage = createEncryptedStorage(shelves)
  await storage.set('token', 'old')
  shelves.keys.items.clear()
  // From here on the old text belongs to a key that is gone, while the shelf holds another.
  await storage.set('other', 'makes the new key')

  const readOld = shelves.texts.read
  const slowTexts = {
    ...shelves.texts,
    // Puts the new text in place between the read of the old one and its removal. Their nonces
    // differ, so the removal must leave the new one alone.
    read: async (name: string) => {
      const old = await readOld(name)
      await storage.set('token', 'new')
      return old
    },
  }
  expect(await createEncryptedStorage({ ...shelves, texts: slowTexts }).get('token')).toBeNull()
  expect(await storage.get('token')).toBe('new')
})

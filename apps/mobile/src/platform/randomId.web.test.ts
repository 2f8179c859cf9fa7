import { afterEach, expect, test, vi } from 'vitest'
import { randomId } from './randomId.web'

afterEach(() => vi.unstubAllGlobals())

test('a page without randomUUID makes version 4 UUIDs from random bytes', () => {
  const bytes = [0x00, 0x0f, 0xff, 0x10, 0x01, 0x02, 0xff, 0x03, 0xff, 4, 5, 6, 7, 8, 9, 0xab]
  vi.stubGlobal('crypto', { getRandomValues: () => Uint8Array.from(bytes) })
  expect(randomId()).toBe('000fff10-0102-4f03-bf04-0506070809ab')
})

/*
 * Checks that cursor text survives a round trip under its own key, and that unusable text falls
 * back to the start or to the parts that can still be read. The cases share one key, built from an
 * untrimmed keyword and unsorted ids.
 */
import { expect, test } from 'vitest'
import { buildCursorKey, buildNextCursor, parseSearchCursor } from './cursor'
import { createSearchRankingSnapshot } from './ranking'

const key = buildCursorKey(' 外套 ', 's', { productBusinessIds: ['b', 'a'] })
const snapshot = createSearchRankingSnapshot('sales', 'voice', 5)
const next = { offset: 3, snapshot, emittedKeys: ['a', 'b'] }
const start = { offset: 0, emittedKeys: [] }

test('a cursor goes on where its search stopped', () => {
  expect(parseSearchCursor(buildNextCursor(key, next), key)).toEqual(next)
  const browsed = buildNextCursor(key, { offset: 3, emittedKeys: [] })
  // Text without a snapshot doesn't carry the emitted keys, so they come back as an empty list.
  // `toEqual` passes over the undefined `snapshot` and `after`.
  expect(parseSearchCursor(browsed, key)).toEqual({ offset: 3, emittedKeys: [] })
  expect(buildCursorKey('外套', 's', { productBusinessIds: ['a', 'b'] })).toBe(key)
})

test.each([
  ['none', undefined, start],
  ['no JSON', '{', start],
  ['no record', '3', start],
  ['of another search', buildNextCursor(buildCursorKey('外', 's', {}), next), start],
  ['of a later version', JSON.stringify({ v: 3, key, offset: 3 }), start],
  ['with a negative offset', JSON.stringify({ v: 1, key, offset: -5 }), start],
  [
    'without its scene',
    JSON.stringify({ v: 2, key, offset: 3, nowMs: 1, rankSchemaVersion: 2, emittedKeys: ['a', 1] }),
    { offset: 3, emittedKeys: ['a'] },
  ],
])('a cursor that is %s still gives a place to start', (_, text, cursor) => {
  expect(parseSearchCursor(text, key)).toEqual(cursor)
})

/*
 * Checks the functions that put pages of stock figures together and build a key from product ids.
 * They are called directly with literal pages, so neither a database nor a stream is involved.
 */
import { expect, it } from 'vitest'
import {
  buildSortedProductIdsKey,
  initialProductInventorySummaryState,
  mergeProductInventorySummaryPages,
} from './summaries'

const summary = { totalInventory: 1, skuCount: 1, totalIn: 1, totalOut: 0 }

it('tells products without stock from those that are still being read', () => {
  const coats = { ids: ['coat'], snapshot: { coat: summary } }
  expect(mergeProductInventorySummaryPages([coats, { ids: ['hat'] }])).toEqual({
    status: 'ready',
    byProductId: { coat: summary },
    pendingIds: new Set(['hat']),
  })
  // With no page read the whole is pending, whereas a list without pages is ready and empty. Blank
  // ids count as no products.
  expect(mergeProductInventorySummaryPages([{ ids: ['hat'] }])).toEqual({ status: 'pending' })
  expect(mergeProductInventorySummaryPages([])).toEqual({ status: 'ready', byProductId: {} })
  expect(initialProductInventorySummaryState([''])).toEqual({ status: 'ready', byProductId: {} })
  expect(buildSortedProductIdsKey(['b', '', 'a', 'b'])).toBe(buildSortedProductIdsKey(['a', 'b']))
})

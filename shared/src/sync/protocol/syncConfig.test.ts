/*
 * Guards the sync configuration as a whole, with its table counts, strategies and order, and the
 * small comparisons of times and sequences between the local and the remote side.
 */
import { expect, it } from 'vitest'
import {
  compareTimestamps,
  getConfigStats,
  getSyncStrategy,
  hasSequenceMismatch,
  isDocumentEventSourcedTable,
  isEventSourcingTable,
  isLWWTable,
  validateConfig,
} from './syncConfig'

it('every table of the manifest has a strategy and a place in the order', () => {
  // The strategies add up to the total, 21 + 9 + 13 = 43; a table added to the manifest changes
  // these figures.
  expect(getConfigStats()).toEqual({
    totalTables: 43,
    syncOrder: 43,
    strategies: { LWW: 21, APPEND_ONLY: 9, DOCUMENT_EVENT_SOURCED: 13 },
  })
  expect(validateConfig()).toEqual({ valid: true, errors: [] })
  expect(validateConfig({ categories: 'LWW', gifts: 'LWW' })).toEqual({
    valid: false,
    errors: ['Table gifts is missing from SYNC_ORDER'],
  })
})

it('the last writer wins wherever nothing else is said', () => {
  // 'constructor' is a name that plain objects inherit, so a bare property lookup would find a
  // function instead of falling back to LWW.
  expect(['sessions', 'constructor', 'customers'].every(isLWWTable)).toBe(true)
  expect(isEventSourcingTable('stock_movements')).toBe(true)
  expect(isEventSourcingTable('sales_order_details')).toBe(false)
  expect(isDocumentEventSourcedTable('sales_order_details')).toBe(true)
  expect(getSyncStrategy('stock_movements')).toBe('APPEND_ONLY')
})

it('the newer side is named, and nobody when a time is missing', () => {
  expect(compareTimestamps(6, 5)).toBe('local')
  expect(compareTimestamps(4, 5)).toBe('remote')
  expect(compareTimestamps(5, 5)).toBe('same')
  expect(compareTimestamps(undefined, 5)).toBe('same')
})

it('sequences differ when only one side has one', () => {
  // An absent sequence and null count as the same.
  expect(hasSequenceMismatch({}, { sequence: null })).toBe(false)
  expect(hasSequenceMismatch({}, { sequence: 1 })).toBe(true)
  expect(hasSequenceMismatch({ sequence: 2 }, { sequence: 2 })).toBe(false)
})

/*
 * Checks the timeline against a fixed clock: the order of the rows, the headings between them and
 * the icon of each movement type. The rows are reduced to short strings, so one comparison covers
 * headings, ids and order.
 */
import { STOCK_MOVEMENT_TYPES } from '@corvane/shared/ledger'
import { expect, it } from 'vitest'
import { buildStockMovementTimeline, getMovementIcon } from './timeline'

/**
 * Months count from 0: this is noon on 5 March, local time. Being fixed, it keeps 今天 and 昨天 true
 * whenever the test runs.
 */
const NOW = new Date(2026, 2, 5, 12)

const moved = (id: string, operatedAt: Date | null) => ({
  movement: { id, type: 'sale', referenceType: 'sales', quantity: -1, operatedAt },
})

it('lists the newest first, under one heading for each day', () => {
  const rows = buildStockMovementTimeline(
    [
      moved('unknown', null),
      moved('yesterday', new Date(2026, 2, 4, 23)),
      moved('first', new Date(2026, 2, 5, 9)),
      moved('with the first', new Date(2026, 2, 5, 9)),
      moved('also unknown', null),
      moved('older', new Date(2026, 1, 1)),
    ],
    NOW,
  )
  // Equal times keep their input order. So do the two unknown ones: their difference is NaN, which
  // the sort turns into 0.
  expect(rows.map((row) => (row.kind === 'day' ? `# ${row.label}` : row.id))).toEqual([
    '# 今天',
    'first',
    'with the first',
    '# 昨天',
    'yesterday',
    '# 2月1日 周日',
    'older',
    '# 日期未知',
    'unknown',
    'also unknown',
  ])
})

it('gives every kind of movement the icon that users know', () => {
  const icons = Object.values(STOCK_MOVEMENT_TYPES).map(
    (type) => `${type} ${getMovementIcon(type)}`,
  )
  // `check_gain` gets Add through the "in" of "gain"; `check_loss` and `sale_return` match no rule
  // and fall through.
  expect(icons).toEqual([
    'purchase Add',
    'sale_return InventoryTransfer',
    'transfer_in Add',
    'check_gain Add',
    'init Add',
    'sale Remove',
    'purchase_return Remove',
    'transfer_out Remove',
    'check_loss InventoryTransfer',
  ])
})

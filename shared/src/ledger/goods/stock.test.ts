import Database from 'better-sqlite3'
import fc from 'fast-check'
import { describe, expect, it } from 'vitest'
import { INBOUND_TYPES, OUTBOUND_TYPES, REFERENCE_TYPES } from '../enums'
import {
  buildInOutStockCentsSqlExpressions,
  calculateBatchInOutStock,
  calculateInventoryBalancesFromMovements,
  type InOutStockCents,
  inOutStockFromCents,
  resolveStockQuantity,
  reverseStockMovementType,
  type StockMovement,
  validateStockMovement,
} from './stock'

type Move = readonly [type: string, quantity: number, referenceType: string]
const movements = (moves: readonly Move[]): readonly StockMovement[] =>
  moves.map(([type, quantity, referenceType]) => ({
    skuBusinessId: 'shirt',
    type,
    quantity,
    referenceType,
  }))

describe('stock in and stock out', () => {
  it.each<[string, readonly Move[], number, number]>([
    [
      'a voided sale never left',
      [
        ['sale', -5, 'sales'],
        ['sale_return', 5, 'sales_cancellation'],
      ],
      0,
      0,
    ],
    [
      'a purchase return lowers what came in',
      [
        ['purchase', 10, 'purchase'],
        ['purchase_return', -4, 'purchase_return'],
      ],
      6,
      0,
    ],
    [
      'a voided purchase return restores it',
      [
        ['purchase', 10, 'purchase'],
        ['purchase_return', -4, 'purchase_return'],
        ['purchase', 4, 'purchase_return_cancellation'],
      ],
      10,
      0,
    ],
    [
      'a voided purchase never came in',
      [
        ['purchase', 10, 'purchase'],
        ['purchase_return', -10, 'purchase_cancellation'],
      ],
      0,
      0,
    ],
    [
      'goods back in an exchange undo part of the sale',
      [
        ['sale', -5, 'sales'],
        ['sale_return', 2, 'sales_exchange_in'],
        ['sale', -3, 'sales_exchange_out'],
      ],
      0,
      6,
    ],
    [
      'a voided transfer is no sale',
      [
        ['transfer_out', -5, 'inventory_transfer'],
        ['transfer_in', 5, 'inventory_transfer_cancellation'],
      ],
      0,
      0,
    ],
    [
      'a plain sales return comes in',
      [
        ['sale', -5, 'sales'],
        ['sale_return', 1, 'sales_return'],
      ],
      1,
      5,
    ],
  ])('%s', (_rule, moves, totalIn, totalOut) => {
    const stock = calculateBatchInOutStock(movements(moves), ['shirt', 'unsold'])
    expect(stock).toEqual({
      shirt: { totalIn, totalOut, current: totalIn - totalOut },
      unsold: { totalIn: 0, totalOut: 0, current: 0 },
    })
  })

  it('are the same in the local database, whatever the movements', () => {
    const sqlite = new Database(':memory:')
    sqlite.exec('CREATE TABLE moves (type TEXT, quantity REAL, reference_type TEXT)')
    const insert = sqlite.prepare('INSERT INTO moves VALUES (?, ?, ?)')
    const { inCents, outCents } = buildInOutStockCentsSqlExpressions({
      quantity: 'm.quantity',
      referenceType: 'm.reference_type',
      type: 'm.type',
    })
    const sums = sqlite.prepare<[], InOutStockCents>(
      `SELECT COALESCE(SUM(${inCents}), 0) AS inCents, COALESCE(SUM(${outCents}), 0) AS outCents FROM moves m`,
    )
    const referenceType = fc.constantFrom(
      ...Object.values(REFERENCE_TYPES),
      'inventory_transfer_cancellation',
      'product_init',
      '',
      null,
    )
    const move = fc.record({
      type: fc.constantFrom(...INBOUND_TYPES, ...OUTBOUND_TYPES),
      // Three decimals, so that halves of a hundredth occur.
      quantity: fc.integer({ min: -20_000, max: 20_000 }).map((thousandths) => thousandths / 1000),
      referenceType,
    })
    fc.assert(
      fc.property(fc.array(move, { maxLength: 30 }), (moves) => {
        sqlite.exec('DELETE FROM moves')
        for (const row of moves) insert.run(row.type, row.quantity, row.referenceType)
        const rows = moves.map((row) => ({ skuBusinessId: 'shirt', ...row }))
        const row = sums.get()
        expect(row && inOutStockFromCents(row)).toEqual(
          calculateBatchInOutStock(rows, ['shirt']).shirt,
        )
      }),
    )
    sqlite.close()
  })

  it('leave no binary noise in the stock at hand', () => {
    expect(inOutStockFromCents({ inCents: 30, outCents: 10 }).current).toBe(0.2)
  })
})

describe('stock movements', () => {
  it('carry the sign of their type', () => {
    expect(resolveStockQuantity('sale', 5)).toBe(-5)
    expect(resolveStockQuantity('init', -3)).toBe(3)
    expect(() => resolveStockQuantity('adjust', 1)).toThrow('Unknown stock movement type: adjust')
    expect(reverseStockMovementType('check_loss')).toBe('check_gain')
    expect(() => reverseStockMovementType('init')).toThrow(
      'Unsupported stock movement type for reversal: init',
    )
  })

  it('are refused with the first thing that is wrong', () => {
    const check = (skuBusinessId: string, quantity: number, type: string) =>
      validateStockMovement({ skuBusinessId, quantity, type })
    expect(check('', 0, 'adjust')).toEqual({ valid: false, error: '缺少 skuBusinessId' })
    expect(check('shirt', 0, 'adjust')).toEqual({ valid: false, error: '库存变动数量不能为 0' })
    expect(check('shirt', 1, 'adjust')).toEqual({ valid: false, error: '无效的变动类型: adjust' })
    expect(check('shirt', 1, 'sale')).toEqual({ valid: true })
  })

  it('add up per SKU, deleted ones and unasked SKUs left out', () => {
    const moved = [
      { skuBusinessId: 'a', quantity: 0.1 },
      { skuBusinessId: 'b', quantity: 7 },
      { skuBusinessId: 'a', quantity: 0.2 },
      { skuBusinessId: 'a', quantity: 9, isDeleted: true },
    ]
    expect(calculateInventoryBalancesFromMovements(moved)).toEqual({ a: 0.3, b: 7 })
    expect(calculateInventoryBalancesFromMovements(moved, ['c', 'a'])).toEqual({ c: 0, a: 0.3 })
  })
})

/*
 * Feeds random exchanges to statementPage and reads the money back out of the HTML: the last cells
 * of the table rows must add up to the figure in the card's heading. The document has no account
 * or money impact, so its arDelta is the total, and what the goods exceed it by has to show as a
 * discount row.
 */
import { safeAdd } from '@corvane/shared/money'
import fc from 'fast-check'
import { it } from 'vitest'
import { statementPage } from './statementPage'

const meta = {
  customerName: '王姐',
  shopName: '总店',
  periodStart: '2026-12-01',
  periodEnd: '2026-12-23',
  generatedAt: '2026-12-23T10:00:00.000Z',
}
const balances = { openingBalance: 0, periodIncrease: 0, periodDecrease: 0, closingBalance: 0 }
const event = {
  id: 'sales_exchange:EX-1',
  eventType: 'sales_exchange',
  eventNo: 'EX-1',
  eventDate: '2026-12-03',
  title: '销售退换货',
  description: '',
} as const

it('the rows of an exchange come to the difference above them, whatever was let off', () => {
  const line = fc.record({ side: fc.constantFrom('return', 'out'), cents: fc.nat(99_999) })
  const lines = fc.array(line, { minLength: 1, maxLength: 5 })
  const isAddedUp = (goods: readonly { side: 'return' | 'out'; cents: number }[], off: number) => {
    const sum = goods.reduce((all, { side, cents }) => all + (side === 'out' ? cents : -cents), 0)
    // What is let off stops at a positive sum, and a negative sum gets nothing off: 300 cents with
    // 500 off come to 0, while -300 stays -300.
    const arDelta = (sum - Math.min(off, Math.max(0, sum))) / 100
    const documentLines = goods.map(({ side, cents }) => {
      return { productCode: 'K1', quantity: 1, unitPrice: 0, amount: cents / 100, side }
    })
    const documents = [{ ...event, arDelta, lines: documentLines }]
    const snapshot = { schemaVersion: 1 as const, meta, balances, sections: [], documents }
    const html = statementPage({ snapshot, expiresAt: meta.generatedAt })
    const read = (pattern: RegExp) =>
      [...html.matchAll(pattern)].map(([, sign, yuan]) => Number(`${sign}${yuan}`))
    const [total] = read(/<b>([+-]?)¥([\d.]+)/g)
    // The pattern takes the cell that closes a row; quantity and price stand in the cell before
    // it.
    return safeAdd(...read(/<td>([+-]?)¥([\d.]+)<\/td><\/tr>/g)) === total
  }
  fc.assert(fc.property(lines, fc.nat(99_999), isAddedUp))
})

/**
 * Pieces of the sales overview's query over the local database. The query trusts a document's
 * header only where it agrees with the document's own lines.
 */

import { sqlRoundHalfUpCents } from '../../money/moneySql'

/**
 * True for a document whose header disagrees with its lines. `h` is the header; `d` sums an order's
 * lines, `o` and `r` the goods an exchange handed out and took back; all three are left-joined.
 */
export function reportSqlDocumentValidation() {
  return {
    orderInvalid: anyOf([
      ...missing('h.total_amount', 'h.final_amount', 'h.discount_amount'),
      'h.discount_amount < 0',
      `${orZero('d.invalid')} > 0`,
      `${TOTAL} != ${orZero('d.gross')}`,
      `${FINAL} != ${TOTAL} - ${DISCOUNT}`,
      `${DISCOUNT} > ${orZero('d.positiveGross')}`,
    ]),
    exchangeInvalid: anyOf([
      ...missing(
        'h.out_total_amount',
        'h.return_total_amount',
        'h.net_amount',
        'h.discount_amount',
      ),
      'h.discount_amount < 0',
      `${orZero('o.invalid')} > 0`,
      `${orZero('r.invalid')} > 0`,
      `${OUT_TOTAL} != ${orZero('o.gross')}`,
      `${RETURN_TOTAL} != ${orZero('r.gross')}`,
      // Old exchanges may have given more than their goods cost. The customer's account has it so, too.
      `${NET} != ${OUT_TOTAL} - ${RETURN_TOTAL} - ${DISCOUNT}`,
    ]),
  }
}

/** A header's net amount in whole cents. */
export function reportSqlHeaderNetCents(kind: 'order' | 'exchange'): string {
  return kind === 'order' ? FINAL : NET
}

const TOTAL = sqlRoundHalfUpCents('h.total_amount')
const FINAL = sqlRoundHalfUpCents('h.final_amount')
const DISCOUNT = sqlRoundHalfUpCents('h.discount_amount')
const OUT_TOTAL = sqlRoundHalfUpCents('h.out_total_amount')
const RETURN_TOTAL = sqlRoundHalfUpCents('h.return_total_amount')
const NET = sqlRoundHalfUpCents('h.net_amount')

function missing(...columns: readonly string[]): readonly string[] {
  return columns.map((column) => `${column} IS NULL`)
}

function orZero(column: string): string {
  return `COALESCE(${column}, 0)`
}

function anyOf(conditions: readonly string[]): string {
  return `(${conditions.join(' OR ')})`
}

/**
 * How a document's discount is shared over its lines: here for lines in memory, and below as SQL for those that stay
 * in a database. Reports of the device and the books of the server rest on it, so they agree to the cent.
 */

import { asCents, type Cents, sumCents } from '../../money/cents'
import { sqlRoundHalfUp } from '../../money/moneySql'

/** What the lines come to before the discount, in the order of the document. */
export interface DocumentLines {
  readonly delivered: readonly Cents[]
  /** Goods taken back, of an amount above 0 like those delivered. */
  readonly returned: readonly Cents[]
}

/**
 * Each line's share of the document's net amount, that of goods taken back below 0. Whatever the lines say beyond the
 * net amount is discount, so the shares always add up to it.
 */
export function shareNetAmount(
  net: Cents,
  { delivered, returned }: DocumentLines,
): Readonly<Record<keyof DocumentLines, readonly Cents[]>> {
  const discount = sumCents(delivered) - sumCents(returned) - net
  const onDelivered = discountOnDelivered(discount, delivered, returned)
  const deliveredDiscounts = spread(onDelivered, delivered)
  const returnedDiscounts = spread(discount - onDelivered, returned)
  return {
    delivered: delivered.map((cents, index) => asCents(cents - (deliveredDiscounts[index] ?? 0))),
    returned: returned.map((cents, index) => asCents(0 - cents - (returnedDiscounts[index] ?? 0))),
  }
}

/** Goods handed out bear the discount until they are free; goods taken back bear the rest. */
function discountOnDelivered(
  discount: number,
  delivered: readonly Cents[],
  returned: readonly Cents[],
): number {
  if (delivered.length === 0) return 0
  if (!returned.some(isPositive)) return discount
  return Math.min(discount, sumCents(delivered.filter(isPositive)))
}

function isPositive(cents: Cents): boolean {
  return cents > 0
}

/**
 * Spreads an amount over the lines of positive amount in proportion, or evenly where there are none. The running total
 * is rounded, not each share: so the shares add up to the cent, and no line bears more than it costs.
 */
function spread(amount: number, lines: readonly Cents[]): readonly number[] {
  const hasPrices = lines.some(isPositive)
  const weights = lines.map((cents) => (hasPrices ? Math.max(cents, 0) : 1))
  const total = weights.reduce((sum, weight) => sum + weight, 0)
  let passed = 0
  let given = 0
  return weights.map((weight) => {
    passed += weight
    // Multiplied first: half a cent stays exactly half a cent.
    const due = Math.round((amount * passed) / total)
    const share = due - given
    given = due
    return share
  })
}

/**
 * The same for SQLite and PostgreSQL. `lines` selects of each line its `bill`, `returned` (1 for goods taken back, else
 * 0), `place` and `line` for the order on the document, `cents`, and the document's `netCents`. The result adds the
 * line's `share`, in cents.
 */
export function sqlNetShares(lines: string): string {
  return `
    SELECT *, CASE returned WHEN 1 THEN -cents ELSE cents END
      - (${sqlDue('passed')} - ${sqlDue('passed - weight')}) AS share
    FROM (
      SELECT *,
        CASE WHEN deliveredLines = 0 THEN discount
          WHEN returnedWorth > 0 AND discount > deliveredWorth
            THEN CASE returned WHEN 1 THEN discount - deliveredWorth ELSE deliveredWorth END
          WHEN returned = 1 THEN 0 ELSE discount END AS borne,
        CASE WHEN allWorth > 0 THEN worth ELSE 1 END AS weight,
        CASE WHEN allWorth > 0 THEN allWorth ELSE allLines END AS allWeight,
        CASE WHEN allWorth > 0 THEN worthSoFar ELSE linesSoFar END AS passed
      FROM (
        SELECT *,
          SUM(CASE returned WHEN 1 THEN -cents ELSE cents END) OVER document - netCents AS discount,
          SUM(1 - returned) OVER document AS deliveredLines,
          SUM((1 - returned) * worth) OVER document AS deliveredWorth,
          SUM(returned * worth) OVER document AS returnedWorth,
          SUM(worth) OVER side AS allWorth, COUNT(*) OVER side AS allLines,
          SUM(worth) OVER soFar AS worthSoFar, COUNT(*) OVER soFar AS linesSoFar
        FROM (SELECT *, CASE WHEN cents > 0 THEN cents ELSE 0 END AS worth FROM (${lines}) given) valued
        WINDOW document AS (PARTITION BY bill), side AS (PARTITION BY bill, returned),
          soFar AS (PARTITION BY bill, returned ORDER BY place, line ROWS UNBOUNDED PRECEDING)
      ) counted
    ) weighed`
}

/** What is due of the discount when lines of this weight have passed. */
function sqlDue(passed: string): string {
  return sqlRoundHalfUp(`CAST(borne * (${passed}) AS DOUBLE PRECISION) / allWeight`)
}

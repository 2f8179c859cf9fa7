/** Money inside queries: columns hold yuan, sums are formed in cents. */

import { centsToYuan, MONEY_CENTS_SCALE } from './cents'

/** For cents read back from a query. */
export const centsToUnit = centsToYuan

/** The expression is inserted as it stands: put brackets around anything but a column. */
export function sqlRoundHalfUpCents(expression: string): string {
  return sqlRoundHalfUp(`${expression} * ${MONEY_CENTS_SCALE}`)
}

/** To a whole number. */
export function sqlRoundHalfUp(expression: string): string {
  const shifted = `(${expression} + 0.5)`
  // SQLite cuts towards zero and PostgreSQL rounds; both may land above the floor by one.
  // PostgreSQL's INTEGER ends at 21 million yuan.
  const cast = `CAST(${shifted} AS BIGINT)`
  return `(${cast} - (CASE WHEN ${shifted} < ${cast} THEN 1 ELSE 0 END))`
}

/** The same for SQLite alone, in half the time: of amounts that aren't below zero it only has to cut. */
export function sqliteRoundHalfUpCents(expression: string): string {
  const cut = `CAST(${expression} * ${MONEY_CENTS_SCALE} + 0.5 AS INTEGER)`
  return `(CASE WHEN ${expression} < 0 THEN ${sqlRoundHalfUpCents(expression)} ELSE ${cut} END)`
}

export function sqlSumUnitsFromCents(expression: string): string {
  return `(${expression} / ${MONEY_CENTS_SCALE}.0)`
}

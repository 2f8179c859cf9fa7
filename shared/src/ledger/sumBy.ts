import { centsToYuan, sumCents, toCents } from '../money/cents'

/** A figure of a stored row; rows of old devices may lack it. */
export type Figure = number | null | undefined

/** Money and quantities alike are added in whole hundredths; a missing figure counts 0. */
export function sumBy<Row>(rows: readonly Row[], figureOf: (row: Row) => Figure): number {
  return centsToYuan(sumCents(rows.map((row) => toCents(figureOf(row) || 0))))
}

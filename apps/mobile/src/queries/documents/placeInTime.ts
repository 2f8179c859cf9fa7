const HALF_A_DAY = 12 * 3_600_000

/**
 * When a document counts as written, as SQL over its row: on its day. One that stands in the place of a voided one and was
 * given no day of its own corrects what was dealt when that was entered: its prices are no newer. A day that somebody had
 * chosen for the voided one went with it.
 */
export function placeInTimeSql(table: string, document: string): string {
  const enteredAt = (row: string) => `COALESCE((
      SELECT MIN(created_at) FROM ${table} WHERE bill_no = ${row}.bill_no AND +tenant_id = ${row}.tenant_id
    ), ${row}.created_at)`
  return `(WITH RECURSIVE former (day, original_id) AS (
      SELECT COALESCE(NULLIF(${document}.bill_date, 0), ${document}.created_at),
        CASE WHEN ${document}.original_order_id != ''
          AND ABS(${document}.bill_date - ${enteredAt(document)}) < ${HALF_A_DAY}
        THEN ${document}.original_order_id END
      UNION SELECT ${enteredAt('o')}, o.original_order_id
      FROM former JOIN ${table} o ON o.id = former.original_id
    ) SELECT MIN(day) FROM former)`
}

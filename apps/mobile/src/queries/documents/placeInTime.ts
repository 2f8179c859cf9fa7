/**
 * When a document counts as written, as SQL over its row. Written anew in place of a voided one it has a day of its own,
 * but corrects what was dealt then: its prices are no newer.
 */
export function placeInTimeSql(table: string, document: string): string {
  const dayOf = (row: string) => `COALESCE(NULLIF(${row}.bill_date, 0), ${row}.created_at)`
  return `(WITH RECURSIVE former (day, original_id) AS (
      SELECT ${dayOf(document)}, ${document}.original_order_id
      UNION SELECT ${dayOf('o')}, o.original_order_id
      FROM former JOIN ${table} o ON o.id = former.original_id
    ) SELECT MIN(day) FROM former)`
}

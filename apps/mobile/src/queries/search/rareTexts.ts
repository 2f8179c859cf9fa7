import { sqliteLikeContainsPattern } from '@corvane/shared/catalog'
import { Q } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import type { ProductSearchContext } from '../products/productRow'
import { buildTextContainsOr } from './textConditions'

const FEW = 300

/**
 * Conditions for the newest products with a text. One that many have is soon found among them; for any other
 * the whole catalogue would be read, so the indexes, a fraction as long, say first who has it.
 */
export async function holdsText(
  { database, tenantId }: ProductSearchContext,
  fields: readonly string[],
  text: string,
): Promise<readonly Q.Clause[]> {
  const isWritten = buildTextContainsOr(fields, text)
  const pattern = sqliteLikeContainsPattern(text)
  if (!pattern || fields.includes('pinyin')) return [isWritten]
  const holders = await fetchSqlRows(database, HOLDERS_SQL, [pattern, tenantId, pattern])
  if (holders.length > FEW) return [isWritten]
  const rows = holders.map(({ row }) => Number(row))
  return [Q.unsafeSqlExpr(`"products".rowid IN (${rows})`), isWritten]
}

/** Values: pattern, tenant, pattern. Neither half reads more than an index. */
const HOLDERS_SQL = `
  SELECT rowid AS row FROM products WHERE code LIKE ?
  UNION ALL
  SELECT rowid FROM products
  WHERE tenant_id = ? AND is_latest = 1 AND is_deleted = 0 AND barcode LIKE ?
  LIMIT ${FEW + 1}`

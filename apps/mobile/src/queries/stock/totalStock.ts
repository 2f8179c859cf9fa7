/*
 * Adds up the pieces of a tenant, in one shop or in all. Whether the projection is ready decides
 * which statement is built, on the balances or on the ledger. That statement goes to sqlFirst
 * together with a way to add up the balances by SKU in memory, and both have to give the same
 * total.
 */
import { centsToYuan, sqlSumUnitsFromCents, sumCents, toCents } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { IS_LIVE_MOVEMENT, MOVED } from '../../database/projections/liveStockSql'
import { fetchSqlRows, readRowNumber } from '../../database/projections/projectionRows'
import { createLogger } from '../../log/logger'
import type { SqlFragment } from '../documents/listSql'
import { sqlFirst } from '../sqlFirst'
import { fetchInventoryProjectionReadiness, queryNonZeroSkuInventoryBalances } from './balances'

const logger = createLogger('QueryInventory')

/** All pieces in a shop, or in all shops. What is below 0 lowers it. */
export async function queryShopTotalStock(
  database: Database,
  tenantId: string,
  shopId?: string,
): Promise<number> {
  if (tenantId === '') return 0
  const { useProjectionTable } = await fetchInventoryProjectionReadiness(database, tenantId)
  const build = useProjectionTable ? buildProjectionTotalStockSql : buildMovementTotalStockSql
  return sqlFirst(database, {
    inSql: async () => {
      const { sql, params } = build(tenantId, shopId)
      // A sum without GROUP BY yields one row even when nothing matches, and COALESCE makes its
      // NULL a 0.
      const [row] = await fetchSqlRows(database, sql, params)
      return row ? readRowNumber(row, 'totalStock') : 0
    },
    inMemory: async () => {
      const balances = await queryNonZeroSkuInventoryBalances(database, tenantId, shopId)
      // Added in cents, since fractions such as 0.1 + 0.2 don't add up exactly.
      return centsToYuan(sumCents(balances.map(({ quantity }) => toCents(quantity))))
    },
    onFailure: (error) =>
      logger.warn('SQL shop total stock failed; falling back to row scan', error),
  })
}

/**
 * An empty shopId counts as none and takes in all shops. The text and the params test it alike, so
 * the question marks match the values.
 */
function buildProjectionTotalStockSql(tenantId: string, shopId?: string): SqlFragment {
  return {
    sql: `SELECT COALESCE(SUM(b.total_quantity), 0) AS totalStock
      FROM product_inventory_balances b WHERE b.tenant_id = ? ${shopId ? 'AND b.shop_id = ?' : ''}`,
    params: shopId ? [tenantId, shopId] : [tenantId],
  }
}

/** A "+" keeps SQLite from entering the ledger by that column. */
function buildMovementTotalStockSql(tenantId: string, shopId?: string): SqlFragment {
  const cents = `(COALESCE(SUM(${MOVED.inCents}), 0) - COALESCE(SUM(${MOVED.outCents}), 0))`
  return {
    sql: `SELECT ${sqlSumUnitsFromCents(cents)} AS totalStock FROM stock_movements m
      WHERE +m.tenant_id = ? AND +m.is_deleted = 0 AND ${IS_LIVE_MOVEMENT} ${shopId ? 'AND m.shop_id = ?' : ''}`,
    params: shopId ? [tenantId, shopId] : [tenantId],
  }
}

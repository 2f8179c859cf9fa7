import { buildSalesOverviewFromCents, type SalesOverview } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../../database/projections/projectionRows'
import { BusinessReadContext } from '../readContext'
import {
  buildSalesOverviewCentsSql,
  buildSalesOverviewLegacyCostRowsSql,
  readSalesOverviewCentsRow,
  readSalesOverviewLegacyCostRows,
  resolveLegacyCostCents,
} from './salesOverviewSql'
import type { SalesFamily, SalesScope } from './salesScopeSql'

export interface ReportedSales extends SalesOverview {
  /** The numbers of documents that disagree with their lines, and aren't in the figures. */
  readonly leftOut: readonly string[]
}

export function readSalesOverview(database: Database, scope: SalesScope): Promise<ReportedSales> {
  return new BusinessReadContext(database).withConsistentRead(async () => {
    const { sql, params } = buildSalesOverviewCentsSql(scope)
    const [row] = await fetchSqlRows(database, sql, params)
    const { sums, legacyCostRows, leftOut } = readSalesOverviewCentsRow(row)
    const legacyCents = (family: SalesFamily) =>
      legacyCostRows[family] > 0 ? readLegacyCostCents(database, scope, family, leftOut) : 0
    const overview = buildSalesOverviewFromCents({
      ...sums,
      orderCogsCents: sums.orderCogsCents + (await legacyCents('order')),
      outCogsCents: sums.outCogsCents + (await legacyCents('out')),
      returnCogsCents: sums.returnCogsCents + (await legacyCents('return')),
    })
    return { ...overview, leftOut }
  })
}

async function readLegacyCostCents(
  database: Database,
  scope: SalesScope,
  family: SalesFamily,
  leftOut: readonly string[],
): Promise<number> {
  const { sql, params } = buildSalesOverviewLegacyCostRowsSql(scope, family, leftOut)
  return resolveLegacyCostCents(
    readSalesOverviewLegacyCostRows(await fetchSqlRows(database, sql, params)),
  )
}

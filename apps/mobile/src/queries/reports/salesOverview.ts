/*
 * Turns the sales of a scope into an overview, with its queries inside one consistent read so that
 * they see the same documents. The first query gives the sums and a count of documents at odds
 * with their lines. If there are such documents the read ends with an error; otherwise the cost of
 * lines stored without one is worked out separately and added to the sums.
 */
import { buildSalesOverviewFromCents, type SalesOverview } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows, readRowString } from '../../database/projections/projectionRows'
import { uniqueStrings } from '../../database/projections/unique'
import { ReportDataError } from '../errors'
import { BusinessReadContext } from '../readContext'
import {
  buildInvalidBillNosSql,
  buildSalesOverviewCentsSql,
  buildSalesOverviewLegacyCostRowsSql,
  readSalesOverviewCentsRow,
  readSalesOverviewLegacyCostRows,
  resolveLegacyCostCents,
} from './salesOverviewSql'
import type { SalesFamily, SalesScope } from './salesScopeSql'

/** Refused when a document disagrees with its lines; the error names the documents. */
export function readSalesOverview(database: Database, scope: SalesScope): Promise<SalesOverview> {
  return new BusinessReadContext(database).withConsistentRead(async () => {
    const { sql, params } = buildSalesOverviewCentsSql(scope)
    const [row] = await fetchSqlRows(database, sql, params)
    // Has to come before the row is read: readSalesOverviewCentsRow would refuse the same row, but
    // without the bill numbers.
    if (row?.invalidDocuments) await refuse(database, scope)
    const { sums, legacyCostRows } = readSalesOverviewCentsRow(row)
    // The second query is run just for families that have such lines. In cents, 3000 from the sums
    // and 1250 from a snapshot make 4250.
    const legacyCents = (family: SalesFamily) =>
      legacyCostRows[family] > 0 ? readLegacyCostCents(database, scope, family) : 0
    return buildSalesOverviewFromCents({
      ...sums,
      orderCogsCents: sums.orderCogsCents + (await legacyCents('order')),
      outCogsCents: sums.outCogsCents + (await legacyCents('out')),
      returnCogsCents: sums.returnCogsCents + (await legacyCents('return')),
    })
  })
}

async function refuse(database: Database, scope: SalesScope): Promise<never> {
  const { sql, params } = buildInvalidBillNosSql(scope)
  const rows = await fetchSqlRows(database, sql, params)
  // A document with several faults is listed once for each kind, so its number can repeat.
  const billNos = uniqueStrings(rows.map((row) => readRowString(row, 'billNo')))
  throw new ReportDataError('Report header/details mismatch', billNos)
}

async function readLegacyCostCents(
  database: Database,
  scope: SalesScope,
  family: SalesFamily,
): Promise<number> {
  const { sql, params } = buildSalesOverviewLegacyCostRowsSql(scope, family)
  return resolveLegacyCostCents(
    readSalesOverviewLegacyCostRows(await fetchSqlRows(database, sql, params)),
  )
}

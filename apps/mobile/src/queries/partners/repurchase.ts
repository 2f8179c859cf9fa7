import { productOfStyle, tagStyleId } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows, readRowString } from '../../database/projections/projectionRows'
import type { BusinessReadContext } from '../readContext'
import { detailWhere, SALES_DETAIL_TABLE_BY_FAMILY } from '../reports/salesScopeSql'

export interface RepurchaseRequest {
  readonly tenantId: string
  readonly shopId: string
  readonly customerId: string
  readonly productBusinessIds: readonly string[]
  readonly cutoffTime: Date
}

/** Tells on a slip which goods the customer has bought before. */
export interface PricingService {
  /** By product, or by the style of goods that are sold by their hang tag: one answer for each that is asked for. */
  readonly getCustomerRepurchaseMapAtTime: (
    request: RepurchaseRequest,
  ) => Promise<ReadonlyMap<string, boolean>>
  /** The same within a running read. */
  readonly bind: (context: BusinessReadContext) => PricingService
}

export function createPricingService(database: Database): PricingService {
  const service: PricingService = {
    getCustomerRepurchaseMapAtTime: (request) => readRepurchases(database, request),
    bind: (context) => ({
      ...service,
      getCustomerRepurchaseMapAtTime: async (request) => {
        context.assertActive(database)
        return readRepurchases(database, request)
      },
    }),
  }
  return service
}

async function readRepurchases(
  database: Database,
  { productBusinessIds, cutoffTime, ...customer }: RepurchaseRequest,
): Promise<ReadonlyMap<string, boolean>> {
  const bought = (['order', 'out'] as const).map((family) => {
    const { sql, params } = detailWhere(family, customer)
    return {
      sql: `SELECT d.product_business_id AS id, d.product_code AS code FROM ${SALES_DETAIL_TABLE_BY_FAMILY[family]} d
        WHERE ${sql} AND d.created_at < ? AND +d.product_business_id IN (SELECT value FROM json_each(?))`,
      params: [
        ...params,
        cutoffTime.getTime(),
        JSON.stringify(productBusinessIds.map(productOfStyle)),
      ],
    }
  })
  const rows = await fetchSqlRows(
    database,
    bought.map(({ sql }) => sql).join(' UNION '),
    bought.flatMap(({ params }) => params),
  )
  const boughtIds = new Set(
    rows.flatMap((row) => {
      const id = readRowString(row, 'id')
      return [id, tagStyleId(id, readRowString(row, 'code'))]
    }),
  )
  return new Map(productBusinessIds.map((id) => [id, boughtIds.has(id)]))
}

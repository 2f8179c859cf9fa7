/*
 * Measures how long storing a sale takes through the sales order service, next to writing a like
 * sale in bare SQL. The shop is opened and its projections are made ready first, then example
 * sales are split in two halves, one for each way. `compare` gets both ways as functions of the
 * round and its result is returned as it is.
 */
import { calculateSkuStateQuantity, generateId } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { setGenerator } from '@nozbe/watermelondb/utils/common/randomId'
import type { CartItem } from '../../cart/line'
import { sellInBareSql } from '../../database/bigShop/bareSql'
import { type Comparison, compare } from '../../database/bigShop/compare'
import { exampleSales, type SaleRows } from '../../database/bigShop/exampleSales'
import { openShop } from '../../database/bigShop/openShop'
import { TENANT_ID, USER_ID } from '../../database/bigShop/rowsSql'
import { createProjectionService } from '../../database/projections/engine/service'
import type { OpenSqlite } from '../../platform/sqlite/connection'
import { createEventStore } from '../eventStore'
import { createSalesOrderService, type SalesOrderInput } from './salesOrder'

/**
 * The number of rounds; each way needs this many sales of its own.
 */
const SALES = 20
const BETWEEN_SALES_MS = 600

/** From the tap on 提交 until the sale is stored, in the file of a big shop. */
export async function measureSales(openSqlite: OpenSqlite, name: string): Promise<Comparison> {
  // As the application does at its start.
  setGenerator(generateId)
  const { database, bare } = await openShop(openSqlite, name)
  // Done before the rounds start, so that building the projections isn't counted as part of a
  // sale.
  for (const kind of ['inventory', 'partnerAccount'] as const) {
    await createProjectionService(database, kind).ensureProjectionReadyForTenant(TENANT_ID)
  }
  const service = createSalesOrderService(createEventStore(database))
  // Twice as many as there are rounds, so no sale is stored twice: with 20 rounds the service
  // takes sales 0 to 19 and bare SQL takes 20 to 39.
  const sales = await exampleSales(database, 2 * SALES)
  // Turned into inputs ahead of time, to keep this work out of the measured rounds.
  const submitted = sales.slice(0, SALES).map(submissionOf)
  return compare(
    SALES,
    async (round) => {
      const input = submitted[round]
      if (input) await service.create(input)
    },
    (round) => sellInBareSql(bare, sales[SALES + round] ?? {}),
    BETWEEN_SALES_MS,
  )
}

/**
 * Turns stored rows back into what the cart would submit. The raw column values are untyped, hence
 * the `String` and `Number` around them.
 */
function submissionOf({ sales_orders = [], sales_order_details = [] }: SaleRows): SalesOrderInput {
  const [order] = sales_orders
  return {
    tenantId: TENANT_ID,
    shopId: String(order?.shop_id),
    billNo: String(order?.bill_no),
    operatedBy: USER_ID,
    permissions: ['*'],
    customerId: String(order?.customer_id),
    items: sales_order_details.map((line): CartItem => {
      // Each line becomes a matrix with one cell: 3 pieces in red and M give the key `red/M` with
      // 3, and the quantity is then counted from that matrix.
      const cell = `${line.color_name}/${line.size_name}`
      const skuState = matrixOf({ [cell]: Number(line.quantity) })
      return {
        id: String(line.id),
        scene: 'sales',
        productBusinessId: String(line.product_business_id),
        productCode: String(line.product_code),
        specMode: 'multi',
        skuState,
        quantity: calculateSkuStateQuantity(skuState),
        unitPrice: Number(line.unit_price),
      }
    }),
  }
}

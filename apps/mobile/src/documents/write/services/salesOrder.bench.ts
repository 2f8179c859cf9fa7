/*
 * Times the sales service storing orders of ten lines and sets it against the same kind of work in
 * bare SQL. Both sides write to one database file, through connections of their own. Example sales
 * are drawn from that file and split in two: the first half is turned into cart input for the
 * service, the second goes to the SQL side as rows. Projections are made ready and the input is
 * built before `compare` runs, so neither counts towards a sale.
 */
import { calculateSkuStateQuantity, generateId } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { setGenerator } from '@nozbe/watermelondb/utils/common/randomId'
import type { Measurement } from '../../../../../../tools/bench'
import type { CartItem } from '../../../cart/line'
import { sellInBareSql } from '../../../database/bigShop/bareSql'
import { bigShopFile } from '../../../database/bigShop/bigShopFile'
import { compare } from '../../../database/bigShop/compare'
import { exampleSales, type SaleRows } from '../../../database/bigShop/exampleSales'
import { openShop } from '../../../database/bigShop/openShop'
import { TENANT_ID, USER_ID } from '../../../database/bigShop/rowsSql'
import { createProjectionService } from '../../../database/projections/engine/service'
import { openNodeSqlite } from '../../../platform/sqlite/nodeSqlite'
import { createEventStore } from '../eventStore'
import { createSalesOrderService, type SalesOrderInput } from './salesOrder'

const SALES = 20
/**
 * Handed to `compare` as the pause between sales.
 */
const BETWEEN_SALES_MS = 600

/** From the tap on 提交 until the sale is stored. */
export async function measure(): Promise<readonly Measurement[]> {
  // As the application does at its start.
  setGenerator(generateId)
  const path = await bigShopFile()
  const { database } = await openShop(path)
  const bare = await openNodeSqlite(path)
  // Done up front, since otherwise the first sale could bear the cost of preparing them.
  for (const kind of ['inventory', 'partnerAccount'] as const) {
    await createProjectionService(database, kind).ensureProjectionReadyForTenant(TENANT_ID)
  }
  const service = createSalesOrderService(createEventStore(database))
  // Twice as many as there are rounds, because the two sides must not store the same sale in the
  // same file. Round 3 takes `sales[3]` for the service and `sales[23]` for the SQL.
  const sales = await exampleSales(database, 2 * SALES)
  const submitted = sales.slice(0, SALES).map(submissionOf)
  const sale = await compare(
    SALES,
    async (round) => {
      const input = submitted[round]
      if (input) await service.create(input)
    },
    (round) => sellInBareSql(bare, sales[SALES + round] ?? {}),
    BETWEEN_SALES_MS,
  )
  await bare.close()
  return [{ what: 'a sale of 10 lines from submit to committed, ms', wanted: 50, ...sale }]
}

/**
 * Turns stored rows back into what the sales screen would submit, one cart line for each detail
 * row.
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
      // Each line is a matrix with a single cell, named by colour and size, so its quantity is
      // that of the detail row.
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

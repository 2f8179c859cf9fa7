/** The documents of one partner, and the goods on them as the catalogue names them today. */

import { type Database, Q } from '@nozbe/watermelondb'
import { resolveStoredProductIdentity } from '../../database/projections/productCodeIdentity'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { ofShop } from '../../database/queries/liveRows'
import { latestByTenant } from '../../database/queries/versionedRows'
import type { DocumentListTable } from '../documents/listQuery'
import { fetchNames } from '../products/names'
import { fetchActiveEventRows, type ReportPeriod } from '../reports/readers'

interface InShop {
  readonly tenantId: string
  readonly shopId?: string | undefined
}

export interface SupplierPeriod extends InShop, ReportPeriod {
  readonly supplierId: string
}

export function fetchSupplierPurchaseOrders(database: Database, period: SupplierPeriod) {
  return fetchActiveEventRows(database, { table: 'purchase_orders', ...ofSupplier(period) })
}

export function fetchSupplierPurchaseReturns(database: Database, period: SupplierPeriod) {
  return fetchActiveEventRows(database, { table: 'purchase_returns', ...ofSupplier(period) })
}

/**
 * Sales and exchanges are asked together, so a number in the set doesn't tell which of the two it
 * came from.
 */
export function fetchCancelledCustomerLinkedBillNos(
  database: Database,
  { customerId, ...place }: InShop & { readonly customerId: string },
): Promise<ReadonlySet<string>> {
  return fetchCancelledLinkedBillNos(database, {
    ...place,
    partnerField: 'customer_id',
    partnerId: customerId,
    tables: ['sales_orders', 'sales_exchanges'],
  })
}

export function fetchCancelledSupplierLinkedBillNos(
  database: Database,
  { supplierId, ...place }: InShop & { readonly supplierId: string },
): Promise<ReadonlySet<string>> {
  return fetchCancelledLinkedBillNos(database, {
    ...place,
    partnerField: 'supplier_id',
    partnerId: supplierId,
    tables: ['purchase_orders', 'purchase_returns'],
  })
}

/** A product that is gone keeps what the row says of it. */
export async function enrichPartnerProducts<
  Row extends {
    readonly productBusinessId: string
    readonly productCode: string
    readonly categoryName?: string | null | undefined
  },
>(database: Database, tenantId: string, rows: readonly Row[]): Promise<readonly Row[]> {
  const ids = uniqueNonEmptyStrings(rows.map(({ productBusinessId }) => productBusinessId))
  // Saves both queries, and returns the very array that was passed in.
  if (ids.length === 0) return rows
  const isListed = isAnyOf('products', 'business_id', ids)
  // Reads the latest version of each product; one that isn't found there is missing from `byId`
  // below.
  const products = await fetchFields(latestByTenant(database, 'products', tenantId, isListed), [
    'businessId',
    'code',
    'categoryId',
  ])
  const categoryIds = products.map(({ categoryId }) => categoryId)
  const categories = await fetchNames(database, 'product_categories', tenantId, categoryIds)
  // Rows refer to a product by its business id, not by the id of a record.
  const byId = new Map(products.map((product) => [product.businessId, product]))
  return rows.map((row) => {
    const product = byId.get(row.productBusinessId)
    // The two fallbacks differ. An empty code counts as none and leaves the row's own, while a
    // category name is replaced whenever one is found, even an empty one. A product without a
    // category takes its new code and keeps the row's category name.
    return {
      ...row,
      productCode: (product && resolveStoredProductIdentity(product).code) || row.productCode,
      categoryName: categories.get(product?.categoryId ?? '') ?? row.categoryName,
    }
  })
}

/**
 * Turns a supplier's period into the arguments of `fetchActiveEventRows`, which lack only the
 * table. Whatever isn't named in the destructuring ends up in `range`, so a new field of
 * `SupplierPeriod` that is no date bound must be taken out here.
 */
function ofSupplier({ tenantId, shopId, supplierId, ...range }: SupplierPeriod) {
  const extraConditions = [Q.where('supplier_id', supplierId)]
  return { tenantId, shopId, dateColumn: 'bill_date', range, extraConditions }
}

async function fetchCancelledLinkedBillNos(
  database: Database,
  {
    tenantId,
    shopId,
    partnerField,
    partnerId,
    tables,
  }: InShop & {
    readonly partnerField: 'customer_id' | 'supplier_id'
    readonly partnerId: string
    /**
     * Each table is asked with the same conditions, so it needs the partner's column as well as
     * `status` and `cancelled_at`.
     */
    readonly tables: readonly Exclude<DocumentListTable, 'receipts' | 'payments' | 'expenses'>[]
  },
): Promise<ReadonlySet<string>> {
  // Either mark is enough: a document may have the status without a time, or a time without the
  // status. The partner and the shop must match in both cases, as `Q.or` covers just the two
  // marks.
  const cancelled = [
    Q.where(partnerField, partnerId),
    Q.or(Q.where('status', 'cancelled'), Q.where('cancelled_at', Q.notEq(null))),
    ...ofShop(shopId),
  ]
  // One query per table, run side by side; if one fails, the whole call fails rather than return
  // part of the numbers.
  const documents = await Promise.all(
    tables.map((table) =>
      fetchFields(latestByTenant(database, table, tenantId, ...cancelled), ['billNo']),
    ),
  )
  // A number that turns up more than once stands in the set once.
  return new Set(documents.flat().map(({ billNo }) => billNo))
}

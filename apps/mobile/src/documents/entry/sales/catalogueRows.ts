/** Whether goods that were chosen earlier, or by somebody else, can still be sold. */

import type { CheckoutCatalogState } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchByTenantAndFieldChunks } from '../../../database/queries/chunks'
import type { RecordOf } from '../../../database/recordClass'

interface ChosenGoods {
  readonly productBusinessId?: string | undefined
  readonly skuBusinessId?: string | undefined
}

/** Deleted rows come too. Goods that are named by their SKU alone have the product of that SKU. */
export async function readCatalogueRows(
  database: Database,
  tenantId: string,
  goods: readonly ChosenGoods[],
) {
  const isLatest = [Q.where('is_latest', true)]
  const read = <Table extends 'products' | 'product_skus'>(
    table: Table,
    ids: readonly (string | undefined)[],
  ) =>
    fetchByTenantAndFieldChunks(
      database,
      table,
      tenantId,
      'business_id',
      [...new Set(ids)],
      isLatest,
    )
  const skuRows = await read(
    'product_skus',
    goods.map(({ skuBusinessId }) => skuBusinessId),
  )
  const skus = new Map(skuRows.map((sku) => [sku.businessId, sku]))
  const skuOf = ({ skuBusinessId = '' }: ChosenGoods) => skus.get(skuBusinessId)
  const productIdOf = (one: ChosenGoods) =>
    one.productBusinessId || skuOf(one)?.productBusinessId || ''
  const productRows = await read('products', goods.map(productIdOf))
  const products = new Map(productRows.map((product) => [product.businessId, product]))
  return (one: ChosenGoods) => ({ product: products.get(productIdOf(one)), sku: skuOf(one) })
}

export function catalogStateOf(
  product: RecordOf<'products'>,
  skuDeleted: boolean,
): CheckoutCatalogState {
  return { productDeleted: product.isDeleted, skuDeleted, productStatus: product.status }
}

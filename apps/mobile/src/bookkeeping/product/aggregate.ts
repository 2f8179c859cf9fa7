/** The head of a product, for whoever changes something of it within a larger write. */

import type { Database, Model } from '@nozbe/watermelondb'
import type { Product } from '../../database/models'
import { findLatestByBusinessId } from '../../database/queries/versionedRows'
import { ProductRefusal } from './refusal'
import { prepareNextVersion } from './versions'

export interface ProductAggregate {
  readSpuForUpdate(tenantId: string, productBusinessId: string): Promise<Product>
  /** Once for each product of a batch. What is undefined stays as it is. */
  prepareSpuUpdate(product: Product, changes: SpuChanges): readonly Model[]
}

type SpuChanges = { readonly [Field in keyof Product]?: Product[Field] | undefined }

export function createProductAggregate(database: Database): ProductAggregate {
  return {
    async readSpuForUpdate(tenantId, productBusinessId) {
      const product = await findLatestByBusinessId(
        database,
        'products',
        tenantId,
        productBusinessId,
      )
      if (!product) throw new ProductRefusal('PRODUCT_NOT_FOUND', '商品不存在或已删除')
      return product
    },
    prepareSpuUpdate(product, changes) {
      const given = Object.entries(changes).filter(([, value]) => value !== undefined)
      if (given.length === 0) return []
      const updates = Object.fromEntries(given)
      return [prepareNextVersion(product, { eventType: 'updated', updates })]
    },
  }
}

/** What the views of a product show of it, and which columns must change for them to be drawn again. */

import type { Product } from '../../database/models'
import { defineRecordSnapshot } from '../details/recordSnapshot'

export const productSnapshot = defineRecordSnapshot<Product>()({
  id: undefined,
  tenantId: undefined,
  businessId: undefined,
  code: 'code',
  costPrice: 'cost_price',
  retailPrice: 'retail_price',
  status: 'status',
  images: 'images',
  categoryId: 'category_id',
  isPackPrice: 'is_pack_price',
  barcode: 'barcode',
  description: 'description',
  specMode: 'spec_mode',
})

export type ProductSnapshot = ReturnType<typeof productSnapshot.fromRecord>

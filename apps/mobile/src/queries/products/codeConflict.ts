import {
  isSameStoredProductCode,
  productCodeEqualityProbeValues,
} from '@corvane/shared/recognition'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'

export interface ProductCodeConflict {
  /** As the other product writes it. */
  readonly code: string
  /** A stored product, or another new one of the same cart or slip. */
  readonly source: 'archive' | 'sibling'
}

/** Who has the code already, however it is written: k318 and K318 are one product. */
export async function findProductCodeConflict({
  database,
  tenantId,
  code,
  siblingCodes,
  excludeProductBusinessId = '',
}: {
  readonly database: Database
  readonly tenantId: string
  readonly code: string
  readonly siblingCodes: readonly string[]
  /** The product that is being edited. */
  readonly excludeProductBusinessId?: string | undefined
}): Promise<ProductCodeConflict | null> {
  const sibling = siblingCodes.find((other) => isSameStoredProductCode(other, code))
  if (sibling !== undefined) return { code: sibling, source: 'sibling' }
  const query = latestByTenant(
    database,
    'products',
    tenantId,
    isAnyOf('products', 'code', productCodeEqualityProbeValues(code)),
    Q.where('business_id', Q.notEq(excludeProductBusinessId)),
    Q.take(1),
  )
  const [product] = await fetchFields(query, ['code'])
  return product ? { code: product.code, source: 'archive' } : null
}

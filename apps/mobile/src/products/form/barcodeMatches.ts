import {
  canonicalizeProductBarcodeIdentity,
  isExactProductBarcodeIdentityMatch,
  nameProductCode,
} from '@corvane/shared/recognition'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchFields } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { parseFirstImageFields } from '../../queries/products/images'
import type { ProductBarcodeMatch } from './notices'
import type { SiblingDraftBarcode } from './siblings'

export interface BarcodeQuestion {
  readonly database: Database
  readonly tenantId: string
  readonly barcode: string
  /** The product that is being edited. */
  readonly excludeProductBusinessId?: string | undefined
  readonly siblingDrafts: readonly SiblingDraftBarcode[]
}

/** Who has the barcode already: first the products of the catalogue, then the new ones of the cart. */
export async function findProductBarcodeMatches({
  database,
  tenantId,
  barcode,
  excludeProductBusinessId = '',
  siblingDrafts,
}: BarcodeQuestion): Promise<readonly ProductBarcodeMatch[]> {
  const stored = canonicalizeProductBarcodeIdentity(barcode)
  if (!stored) return []
  const query = latestByTenant(
    database,
    'products',
    tenantId,
    Q.where('barcode', stored),
    Q.where('business_id', Q.notEq(excludeProductBusinessId)),
  )
  const products = await fetchFields(query, ['businessId', 'code', 'images'])
  return [
    ...products.map(({ businessId, code, images }) => ({
      productBusinessId: businessId,
      code: nameProductCode(code),
      imageMediaRef: parseFirstImageFields(images).imageMediaRef,
      source: 'archive' as const,
    })),
    ...siblingDrafts
      .filter((sibling) => isExactProductBarcodeIdentityMatch(sibling.barcode, stored))
      .map(({ code, images = [] }) => ({
        productBusinessId: null,
        code: nameProductCode(code),
        imageMediaRef: images[0],
        source: 'cart' as const,
      })),
  ]
}

/** Whether the goods that somebody buys by voice are on file, are new, or have to be pointed out. */

import { decideVoiceProductMatch } from '@corvane/shared/recognition'
import { type Database, Q } from '@nozbe/watermelondb'
import { fetchFields } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { findProductCodeConflict } from '../../queries/products/codeConflict'
import { voiceIdentityConditions } from './productIdentity'
import type { ProductSelection } from './results'

export type PurchaseMatch =
  | { readonly kind: 'existing'; readonly productBusinessId: string }
  | { readonly kind: 'new' }
  | { readonly kind: 'choose'; readonly productBusinessIds: readonly string[] }
  | { readonly kind: 'rejected'; readonly error: string }

export interface PurchaseCatalogue {
  readonly database: Database
  readonly tenantId: string
  /** Their products are offered first. */
  readonly getSupplierProductBusinessIds: () => Promise<ReadonlySet<string>>
}

/** Products off sale count, too: bought again, they must not be created a second time. */
export async function matchPurchaseProduct(
  catalogue: PurchaseCatalogue,
  code: string,
  chosen: ProductSelection['product'],
): Promise<PurchaseMatch> {
  if (chosen?.kind === 'existing') return { kind: 'existing', productBusinessId: chosen.id }
  if (chosen?.kind === 'new') {
    const { database, tenantId } = catalogue
    const conflict = await findProductCodeConflict({ database, tenantId, code, siblingCodes: [] })
    return conflict
      ? { kind: 'rejected', error: `duplicate_product_code:${conflict.code}` }
      : { kind: 'new' }
  }
  const match = decideVoiceProductMatch('purchase', code, await findNamedProducts(catalogue, code))
  switch (match.kind) {
    case 'existing':
      return { kind: 'existing', productBusinessId: match.product.productBusinessId }
    case 'choose': {
      const productBusinessIds = match.candidates.map((product) => product.productBusinessId)
      return { kind: 'choose', productBusinessIds }
    }
    default:
      return { kind: 'new' }
  }
}

async function findNamedProducts(
  { database, tenantId, getSupplierProductBusinessIds }: PurchaseCatalogue,
  spokenCode: string,
) {
  const conditions = voiceIdentityConditions('purchase', spokenCode)
  if (conditions.length === 0) return []
  const query = latestByTenant(database, 'products', tenantId, Q.or(...conditions))
  const rows = await fetchFields(query, ['businessId', 'code'])
  const found = rows.map(({ businessId, code }) => ({
    productBusinessId: businessId,
    productCode: code,
  }))
  if (found.length < 2) return found
  const supplied = await getSupplierProductBusinessIds()
  const isSupplied = ({ productBusinessId }: (typeof found)[number]) =>
    supplied.has(productBusinessId)
  return [...found.filter(isSupplied), ...found.filter((product) => !isSupplied(product))]
}

/** Which last prices the lines of a cart take: those of its customer, or what its supplier asked and asks. */

import { type PartnerQuoteLookup, tagStyleId } from '@corvane/shared/catalog'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import type { PartnerQuoteRequest } from '../../queries/partners/tradeFacts'
import type { ShopOfTenant } from '../../queries/stock/productBalances'
import type { CartItem } from '../line'
import type { PartnerQuotePolicy } from '../policies/partnerQuotePolicy'
import { policyOf } from '../policies/policies'
import type { CartScene } from '../scenes'

/** Of one cart line, for reading what its goods cost before. */
export interface QuoteLine {
  readonly productBusinessId: string
  readonly skuBusinessIds: readonly string[]
}

export const NO_QUOTES: PartnerQuoteLookup = { bySku: new Map(), byProduct: new Map() }

/** Undefined for carts without a partner. */
export function resolvePartnerQuotePolicy(scene: CartScene): PartnerQuotePolicy | undefined {
  return policyOf(scene).partnerQuote
}

export function selectPartnerIdForScene(
  scene: CartScene,
  { customerId, supplierId }: Readonly<Record<'customerId' | 'supplierId', string | undefined>>,
): string | undefined {
  const role = resolvePartnerQuotePolicy(scene)?.partnerRole
  return (role === 'customer' && customerId) || (role === 'supplier' && supplierId) || undefined
}

/** Null when there is nobody whose prices could be asked for. */
export function buildPartnerQuoteQuery(
  scene: CartScene,
  { tenantId, shopId, partnerId }: ShopOfTenant & { readonly partnerId: string | null },
  lines: readonly QuoteLine[],
): PartnerQuoteRequest | null {
  const policy = resolvePartnerQuotePolicy(scene)
  if (!policy || !partnerId || !tenantId || !shopId) return null
  const { partnerRole, sources, scope } = policy
  const productBusinessIds = sortedIds(lines.map((line) => line.productBusinessId))
  const skuBusinessIds = sortedIds(lines.flatMap((line) => line.skuBusinessIds))
  // Whoever gives goods back gets no discount paid out.
  const price = scene === 'salesExchangeReturn' || scene === 'purchaseReturn' ? 'paid' : 'agreed'
  const goods = { productBusinessIds, skuBusinessIds }
  return { tenantId, shopId, partnerId, partnerRole, sources, scope, price, ...goods }
}

export function cartItemQuoteLine(line: CartItem): QuoteLine {
  const { skuBusinessId, skus = [] } = line
  // Other tags have the same SKU.
  const ids = isNamedByTag(line) ? [] : [skuBusinessId, ...skus.map(({ id }) => id)]
  return { productBusinessId: quotedStyleOf(line), skuBusinessIds: uniqueNonEmptyStrings(ids) }
}

/** What a partner may have traded before: the line's product, or the style that its hang tag names. */
export function quotedStyleOf(line: CartItem): string {
  const { productBusinessId, productCode } = line
  return isNamedByTag(line) ? tagStyleId(productBusinessId, productCode) : productBusinessId
}

export function isNamedByTag({ customFields }: CartItem): boolean {
  return customFields?.displaySku !== undefined
}

/** What the partner has bought or delivered before. */
export function collectTradedProductIds({ byProduct }: PartnerQuoteLookup): ReadonlySet<string> {
  return new Set([...byProduct.keys()].filter((id) => byProduct.get(id) !== null))
}

function sortedIds(ids: readonly string[]): readonly string[] {
  return [...uniqueNonEmptyStrings(ids)].sort()
}

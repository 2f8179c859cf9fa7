/** From scanned barcodes to the products that carry them. */

import { type ReadPackDisplayContext, toReadPackDisplayContext } from '@corvane/shared/catalog'
import { type BarcodeHit, resolveBarcodeScanMatch } from '@corvane/shared/recognition'
import type { Database } from '@nozbe/watermelondb'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { type ImageFields, parseFirstImageFields } from '../../queries/products/images'
import { fetchProductPackContextsBatch } from '../../queries/products/packs'
import { queryInventoryByProductBusinessIds } from '../../queries/stock/products'

export interface BarcodeScanCandidate extends ImageFields {
  readonly productBusinessId: string
  readonly code: string
  readonly barcode: string | null
  readonly retailPrice: number | null
}

export interface BarcodePickerCandidate extends BarcodeScanCandidate {
  /** In pieces, in the shop where the user works. */
  readonly inventory: number
  readonly readPack: ReadPackDisplayContext
}

/** One barcode that several products carry. */
export interface BarcodeAmbiguousGroup<Candidate = BarcodeScanCandidate> {
  readonly identity: string
  readonly candidates: readonly Candidate[]
}

export interface BarcodeScanBatch {
  readonly autoAddHits: readonly BarcodeHit[]
  readonly ambiguousGroups: readonly BarcodeAmbiguousGroup[]
}

/** Barcodes are stored in the form of their identity. */
export async function lookupBarcodeScanCandidatesForIdentities(
  database: Database,
  tenantId: string,
  identities: readonly string[],
): Promise<readonly BarcodeScanCandidate[]> {
  if (!tenantId || identities.length === 0) return []
  const query = latestByTenant(
    database,
    'products',
    tenantId,
    isAnyOf('products', 'barcode', identities),
  )
  const rows = await fetchFields(query, ['businessId', 'code', 'barcode', 'retailPrice', 'images'])
  return rows.map(({ businessId, code, barcode, retailPrice, images }) => ({
    productBusinessId: businessId,
    code,
    barcode,
    retailPrice,
    ...parseFirstImageFields(images),
  }))
}

/** A barcode of one product is an answer; one that several carry is a question to the user. */
export function resolveBarcodeIdentitiesBatch(
  identities: readonly string[],
  candidates: readonly BarcodeScanCandidate[],
): BarcodeScanBatch {
  const hits = new Map<string, BarcodeHit>()
  const groups = new Map<string, BarcodeAmbiguousGroup>()
  for (const scanned of identities) {
    const match = resolveBarcodeScanMatch(scanned, candidates)
    if (match.status === 'miss') continue
    const { identity } = match
    if (match.status === 'hit') {
      const { productBusinessId } = match
      if (!hits.has(productBusinessId)) hits.set(productBusinessId, { productBusinessId, identity })
      continue
    }
    const ids = new Set(match.candidates.map(({ productBusinessId }) => productBusinessId))
    const products = [...ids].flatMap(
      (id) => candidates.find(({ productBusinessId }) => productBusinessId === id) ?? [],
    )
    if (!groups.has(identity)) groups.set(identity, { identity, candidates: products })
  }
  return { autoAddHits: [...hits.values()], ambiguousGroups: [...groups.values()] }
}

/** With what tells products apart that share a barcode: how many there are, and what they cost. */
export async function prepareBarcodeDisambiguationPickerGroups(
  database: Database,
  { tenantId, shopId }: { readonly tenantId: string; readonly shopId: string },
  groups: readonly BarcodeAmbiguousGroup[],
): Promise<readonly BarcodeAmbiguousGroup<BarcodePickerCandidate>[]> {
  const ids = groups.flatMap(({ candidates }) =>
    candidates.map(({ productBusinessId }) => productBusinessId),
  )
  if (ids.length === 0) return []
  const [stock, packs] = await Promise.all([
    queryInventoryByProductBusinessIds(database, tenantId, shopId, ids),
    fetchProductPackContextsBatch(database, tenantId, ids),
  ])
  return groups.map(({ identity, candidates }) => ({
    identity,
    candidates: candidates.map((candidate) => ({
      ...candidate,
      inventory: stock.get(candidate.productBusinessId) ?? 0,
      readPack: toReadPackDisplayContext(packs.get(candidate.productBusinessId)),
    })),
  }))
}

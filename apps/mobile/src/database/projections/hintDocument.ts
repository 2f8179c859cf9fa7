/**
 * The stored form of the projection hints: for each tenant, what changed since its projection was last
 * ready. A document never outgrows its budget; a tenant that would is left out and rebuilt as a whole.
 */

import { ownValue } from '@corvane/shared/sync'
import { z } from 'zod'
import type { ProjectionHintScope, ProjectionKind } from './engine/types'

/**
 * Counted in UTF-8 bytes, 256 × 1024 of them, for the document of one kind with all its tenants.
 * The limit itself is allowed: parsing and `addEntry` both refuse only what is greater.
 */
export const PROJECTION_HINT_MAX_BYTES = 262_144

/**
 * Strict objects refuse unknown fields, so a scope with one field too many makes the whole
 * document unreadable, not just its tenant.
 */
const hintScopeSchema = z.discriminatedUnion('type', [
  z.strictObject({ type: z.literal('movement'), shopId: z.string(), id: z.string() }),
  z.strictObject({ type: z.literal('sku'), id: z.string() }),
  z.strictObject({ type: z.literal('product'), id: z.string() }),
  z.strictObject({
    type: z.literal('partner'),
    shopId: z.string(),
    partnerType: z.enum(['customer', 'supplier']),
    id: z.string(),
  }),
])

/**
 * The scopes of an entry must differ by `projectionScopeKey`, the same key by which `addEntry`
 * leaves out repetitions. If the two used different keys, a document could be written that can't
 * be read back.
 */
const hintDocumentSchema = z.strictObject({
  version: z.literal(2),
  tenants: z.record(
    z.string(),
    z.strictObject({
      from: z.string(),
      to: z.string(),
      projectionVersion: z.number(),
      scopes: z
        .array(hintScopeSchema)
        .refine((scopes) => new Set(scopes.map(projectionScopeKey)).size === scopes.length),
    }),
  ),
})

export interface ProjectionHintDocument {
  readonly version: 2
  readonly tenants: Readonly<Record<string, ProjectionHintEntry>>
}

export interface ProjectionHintEntry {
  /** The meta id at which the projection was last ready. */
  readonly from: string
  /** The meta id after the last commit that the scopes cover. */
  readonly to: string
  readonly projectionVersion: number
  /**
   * In commit order, each scope at its first appearance.
   */
  readonly scopes: readonly ProjectionHintScope[]
}

/** What one commit changed for one tenant's projection of one kind. */
export interface ProjectionHintReceipt {
  readonly kind: ProjectionKind
  readonly tenantId: string
  readonly scopes: readonly ProjectionHintScope[]
  /**
   * True when the scopes don't tell everything that changed; the tenant's entry is then dropped.
   */
  readonly fullRebuild?: boolean | undefined
  /**
   * Has to equal the stored entry's `to` for the receipt to continue it.
   */
  readonly previousMetaId: string
  readonly metaId: string
  readonly projectionVersion: number
  /**
   * Whether the projection was right just before this commit. If so, the receipt begins a new
   * entry and needs no earlier one.
   */
  readonly previousReady: boolean
}

export type DiscardedHints = Readonly<Record<string, unknown>> & { readonly reason: string }

export const EMPTY_HINT_DOCUMENT: ProjectionHintDocument = { version: 2, tenants: {} }

/**
 * Throws on text that is too long, isn't JSON or doesn't fit the schema. The size is checked
 * first, so that oversized text is not parsed at all.
 */
export function parseHintDocument(text: string): ProjectionHintDocument {
  if (projectionHintUtf8Bytes(text) > PROJECTION_HINT_MAX_BYTES) {
    throw new Error('Projection hint value exceeds byte budget')
  }
  return hintDocumentSchema.parse(JSON.parse(text))
}

/** Extends the tenant's entry, begins a new one, or drops it with the reason when it can't be continued. */
export function appendHintReceipt(
  document: ProjectionHintDocument,
  receipt: ProjectionHintReceipt,
): { readonly document: ProjectionHintDocument; readonly discarded?: DiscardedHints } {
  const previous = hintEntryOf(document, receipt.tenantId)
  const others = withoutTenant(document, receipt.tenantId)
  // A change that the scopes can't name makes the older scopes incomplete too, so the entry goes
  // instead of staying as it was. This way of dropping it reports no reason.
  const isUsable =
    !receipt.fullRebuild &&
    receipt.scopes.length > 0 &&
    receipt.scopes.every((scope) => isScopeOfKind(scope, receipt.kind))
  if (!isUsable) return { document: others }

  const continued = previous && continues(previous, receipt) ? previous : undefined
  // Without a ready start or an unbroken chain, some changes are unknown. With an entry from m0 to
  // m1, a receipt from m1 to m2 extends it to m0 to m2, but one from m2 to m3 leaves a gap, as
  // does a receipt without any entry.
  if (!receipt.previousReady && !continued) {
    return { document: others, discarded: chainGap(receipt, previous) }
  }
  // A ready projection already holds whatever changed before.
  const older = receipt.previousReady ? undefined : continued
  return addEntry(others, receipt.tenantId, {
    from: older?.from ?? receipt.previousMetaId,
    to: receipt.metaId,
    projectionVersion: receipt.projectionVersion,
    scopes: [...(older?.scopes ?? []), ...receipt.scopes],
  })
}

export function hintEntryOf(
  { tenants }: ProjectionHintDocument,
  tenantId: string,
): ProjectionHintEntry | undefined {
  return ownValue(tenants, tenantId)
}

export function withoutTenant(
  { version, tenants }: ProjectionHintDocument,
  tenantId: string,
): ProjectionHintDocument {
  const others = Object.entries(tenants).filter(([id]) => id !== tenantId)
  return { version, tenants: Object.fromEntries(others) }
}

/**
 * True when both sides concern partners or neither does: a SKU scope fits `inventory`, a partner
 * scope only `partnerAccount`.
 */
export function isScopeOfKind(scope: ProjectionHintScope, kind: ProjectionKind): boolean {
  return (scope.type === 'partner') === (kind === 'partnerAccount')
}

/**
 * A JSON array keeps the parts apart whatever characters the ids contain, and null holds the place
 * of a missing part. A movement m in shop s gives ["movement","s",null,"m"].
 */
export function projectionScopeKey(scope: ProjectionHintScope): string {
  const shopId = 'shopId' in scope ? scope.shopId : null
  const partnerType = 'partnerType' in scope ? scope.partnerType : null
  return JSON.stringify([scope.type, shopId, partnerType, scope.id])
}

/**
 * A string's length would count too little: 店😀 has length 3 but takes 7 bytes.
 */
export function projectionHintUtf8Bytes(text: string): number {
  return new TextEncoder().encode(text).length
}

function continues(previous: ProjectionHintEntry, receipt: ProjectionHintReceipt): boolean {
  return (
    previous.to === receipt.previousMetaId &&
    previous.projectionVersion === receipt.projectionVersion
  )
}

function chainGap(
  { previousMetaId, metaId }: ProjectionHintReceipt,
  previous: ProjectionHintEntry | undefined,
): DiscardedHints {
  // Spreading undefined adds nothing, so `hintTo` is absent when there was no entry at all.
  const hintTo = previous && { hintTo: previous.to }
  return { reason: 'generation_chain_gap', previousMetaId, ...hintTo, metaId }
}

/** Counts the document's exact size while it grows, so that its text is made only once. */
function addEntry(
  others: ProjectionHintDocument,
  tenantId: string,
  { scopes, ...entry }: ProjectionHintEntry,
): { readonly document: ProjectionHintDocument; readonly discarded?: DiscardedHints } {
  const comma = Object.keys(others.tenants).length > 0 ? 1 : 0
  const colon = 1
  // The size with an empty list of scopes. For tenant t as the only one, from m0 to m1 at version
  // 1, that is 26 + 0 + 3 + 1 + 57 = 87 bytes; a SKU scope with id a adds 23, and a second one of
  // that length 24 with its comma.
  let bytes =
    jsonBytes(others) + comma + jsonBytes(tenantId) + colon + jsonBytes({ ...entry, scopes: [] })

  const kept = new Map<string, ProjectionHintScope>()
  for (const scope of scopes) {
    const key = projectionScopeKey(scope)
    if (kept.has(key)) continue
    bytes += jsonBytes(scope) + (kept.size > 0 ? 1 : 0)
    // The whole tenant is given up, because a part of its scopes would pass for all of them.
    // `bytes` is the size at the first scope that didn't fit, and `retainedScopes` counts those
    // that did.
    if (bytes > PROJECTION_HINT_MAX_BYTES) {
      const retainedScopes = kept.size
      const maxBytes = PROJECTION_HINT_MAX_BYTES
      const discarded = { reason: 'byte_budget_exceeded', bytes, maxBytes, retainedScopes }
      return { document: others, discarded }
    }
    kept.set(key, scope)
  }
  const added = [[tenantId, { ...entry, scopes: [...kept.values()] }]]
  const tenants = Object.fromEntries([...Object.entries(others.tenants), ...added])
  return { document: { ...others, tenants } }
}

/**
 * Has to produce the same JSON, without spaces, as `writeDocument` stores, or the count in
 * `addEntry` would no longer match the stored text.
 */
function jsonBytes(value: unknown): number {
  return projectionHintUtf8Bytes(JSON.stringify(value))
}

/** Which tables feed the projections, and what a change of one of their rows means. */

import { ownValue } from '@corvane/shared/sync'
import type { ProjectionHintScope, ProjectionInvalidation, ProjectionKind, RawRow } from './types'

/** The balances are sums of these rows: a changed row changes them by a known difference. */
export const LEDGER_TABLES: Readonly<Record<ProjectionKind, string>> = {
  inventory: 'stock_movements',
  partnerAccount: 'partner_ar_flows',
}

interface Source {
  readonly kind: ProjectionKind
  /** A change of any other column leaves the projection as it is. */
  readonly columns: readonly string[]
  scopesOf(row: RawRow): readonly ProjectionHintScope[]
}

const SOURCES: Readonly<Record<string, Source>> = {
  stock_movements: {
    kind: 'inventory',
    columns: ['shop_id', 'sku_business_id', 'quantity', 'type', 'reference_type', 'is_deleted'],
    scopesOf(row) {
      const [shopId, id] = [text(row.shop_id), text(row.sku_business_id)]
      return shopId && id ? [{ type: 'movement', shopId, id }] : []
    },
  },
  product_skus: {
    kind: 'inventory',
    columns: ['business_id', 'product_business_id', 'is_latest', 'is_deleted'],
    // The SKU alone: to name its product would add up the history of all the product's other SKUs.
    scopesOf: (row) => idScope('sku', row.business_id),
  },
  products: {
    kind: 'inventory',
    columns: [
      'business_id',
      'code',
      'category_id',
      'status',
      'created_at',
      'is_latest',
      'is_deleted',
    ],
    scopesOf: (row) => idScope('product', row.business_id),
  },
  partner_ar_flows: {
    kind: 'partnerAccount',
    columns: ['shop_id', 'partner_type', 'partner_id', 'amount', 'is_deleted'],
    scopesOf: (row) => [
      {
        type: 'partner',
        shopId: text(row.shop_id),
        partnerType: row.partner_type === 'supplier' ? 'supplier' : 'customer',
        id: text(row.partner_id),
      },
    ],
  },
}

export function projectionSourceTables(kind: ProjectionKind): readonly string[] {
  return Object.keys(SOURCES).filter((table) => SOURCES[table]?.kind === kind)
}

export function projectionKindForSource(table: string): ProjectionKind | undefined {
  return sourceOf(table)?.kind
}

/** What creating, changing or removing this row makes wrong. */
export function projectionInvalidationForRaw(
  table: string,
  row: RawRow,
): ProjectionInvalidation | undefined {
  const source = sourceOf(table)
  const tenantId = text(row.tenant_id)
  if (!source || !tenantId) return undefined
  return { kind: source.kind, tenantId, scopes: source.scopesOf(row) }
}

/** True when the two rows differ only in what the projections don't look at. */
export function feedsProjectionAlike(table: string, before: RawRow, after: RawRow): boolean {
  const columns = ['tenant_id', ...(sourceOf(table)?.columns ?? [])]
  return columns.every((column) => stored(before[column]) === stored(after[column]))
}

function sourceOf(table: string): Source | undefined {
  return ownValue(SOURCES, table)
}

function idScope(type: 'sku' | 'product', id: unknown): readonly ProjectionHintScope[] {
  return text(id) ? [{ type, id: text(id) }] : []
}

function text(value: unknown): string {
  return typeof value === 'string' ? value : ''
}

/** SQLite answers 1 and 0 where records hold true and false. */
function stored(value: unknown): unknown {
  return typeof value === 'boolean' ? Number(value) : value
}

import { VERSION_COLUMNS } from '@corvane/shared/sync'
import type { Model } from '@nozbe/watermelondb'
import type { Assignments } from '../mutations/plan'

/** They say which row this is and which version, not what the product is. */
const LINEAGE_COLUMNS: ReadonlySet<string> = new Set([
  '_status',
  '_changed',
  'id',
  'tenant_id',
  'business_id',
  ...VERSION_COLUMNS,
  'created_at',
  'last_modified',
  'effective_at',
])

const SKU_LINEAGE_COLUMNS: ReadonlySet<string> = new Set(['product_id', 'is_pack_price'])

/** What an unsent product row says that the server doesn't know yet. */
export function ownColumnsOf({ table, syncStatus, _raw }: Model): Assignments {
  const changed = new Set(_raw._changed.split(','))
  return Object.fromEntries(
    Object.entries(_raw).filter(
      ([column]) =>
        !LINEAGE_COLUMNS.has(column) &&
        !(table === 'product_skus' && SKU_LINEAGE_COLUMNS.has(column)) &&
        (syncStatus === 'created' || changed.has(column)),
    ),
  )
}

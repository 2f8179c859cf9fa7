/** What has to follow when two devices have entered the same thing and the server's stays. */

import { readSyncRecordField } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import {
  type Assignments,
  type DbMutationPlan,
  emptyDbMutationPlan,
  mergeDbMutationPlans,
} from '../mutations/plan'
import { readColumn } from '../orders/keys'
import type { IdentityMerge } from './cases'
import { matchLocalAggregateChildren, type Twins } from './children'
import {
  codeMergeChildRewireTargets,
  PRODUCT_AGGREGATE_CODE_MERGE_BINDINGS,
  PRODUCT_SKU_CODE_MERGE_BINDING,
} from './productBindings'
import {
  type MergedBusinessIds,
  PRODUCT_BUSINESS_ID_REWIRE_TARGETS,
  planRewire,
  type ReplacedIds,
  SKU_BUSINESS_ID_REWIRE_TARGETS,
} from './rewire'

/**
 * What a merge needs besides the change to the head itself. The plan goes into the same batch as
 * the head, the twins are read to note which local values give way, and the id maps serve the
 * sales and carts that still name the old ids.
 */
export interface RewirePlan {
  readonly mergedIds: MergedBusinessIds
  /** SKUs and supplier prices that go with the product. */
  readonly twins: readonly Twins[]
  readonly plan: DbMutationPlan
}

const NO_IDS: ReplacedIds = new Map()

/** SKUs and supplier prices that both products have become the server's; the others are carried over to it. */
export async function readProductCodeMergeRewirePlan(
  database: Database,
  merge: IdentityMerge,
): Promise<RewirePlan> {
  // Empty until the SKU binding has had its turn in the loop. Bindings after it match and carry
  // over their rows with the filled map, so the SKU binding has to come before those whose rows
  // name a SKU; otherwise these would keep ids that are about to go.
  let skus = NO_IDS
  const carriedOver: DbMutationPlan[] = []
  const twins: Twins[] = []
  for (const binding of PRODUCT_AGGREGATE_CODE_MERGE_BINDINGS) {
    const children = await matchLocalAggregateChildren(database, binding, merge, skus)
    carriedOver.push(planCarryOver(children.unmatched, merge, skus))
    twins.push(...children.twins)
    if (binding === PRODUCT_SKU_CODE_MERGE_BINDING) skus = children.matched
  }
  // Built after the loop, like the SKU targets, because the SKU map is complete only then. The
  // product map holds a single pair, from the local id to the canonical one.
  const products = new Map([[merge.localBusinessId, merge.canonicalBusinessId]])
  const skuTargets = codeMergeChildRewireTargets(SKU_BUSINESS_ID_REWIRE_TARGETS)
  const plan = mergeDbMutationPlans(
    await planRewire(database, PRODUCT_BUSINESS_ID_REWIRE_TARGETS, products),
    await planRewire(database, skuTargets, skus),
    ...carriedOver,
  )
  return { mergedIds: { products, skus }, twins, plan }
}

export async function readSkuMergeRewirePlan(
  database: Database,
  { localBusinessId, canonicalBusinessId }: IdentityMerge,
): Promise<RewirePlan> {
  // The product stays as it is, so its map is empty and there are no twins: the SKU's own row is
  // handled by the caller as the head.
  const skus = new Map([[localBusinessId, canonicalBusinessId]])
  const plan = await planRewire(database, SKU_BUSINESS_ID_REWIRE_TARGETS, skus)
  return { mergedIds: { products: NO_IDS, skus }, twins: [], plan }
}

/** Nothing names a supplier's price. */
export async function readSkuSupplierMergeRewirePlan(): Promise<RewirePlan> {
  const mergedIds = { products: NO_IDS, skus: NO_IDS }
  return { mergedIds, twins: [], plan: emptyDbMutationPlan() }
}

/**
 * Moves the unmatched rows under the server's product. They keep their own business ids, so what
 * names them needs no change.
 */
function planCarryOver(
  rows: readonly Model[],
  merge: IdentityMerge,
  skus: ReplacedIds,
): DbMutationPlan {
  const fieldUpdates = rows.map((record) => ({
    record,
    assignments: {
      productBusinessId: merge.canonicalBusinessId,
      ...parentsOf(record, merge, skus),
    },
  }))
  return { ...emptyDbMutationPlan(), fieldUpdates }
}

/**
 * A SKU also holds the row id of its product, which is taken from the server's record. Other rows
 * may name a SKU that was merged: with s1 → s9 in the map, a price for s1 now names s9. A SKU that
 * is not in the map was carried over under its old id, so the reference is left alone.
 */
function parentsOf(record: Model, { serverRecord }: IdentityMerge, skus: ReplacedIds): Assignments {
  if (record.table === 'product_skus') return { productId: readSyncRecordField(serverRecord, 'id') }
  const sku = skus.get(readColumn(record, 'sku_business_id'))
  return sku ? { skuBusinessId: sku } : {}
}

/** Settles conflicts about products, each in one write. */

import type { Database, Model } from '@nozbe/watermelondb'
import { createLogger } from '../../../log/logger'
import { rememberDiscardedWork, withdrawWork } from '../discardedWork'
import { planParkedSales } from '../intents/repair/followIds'
import { hasGivenUpValue } from '../intents/repair/givenUpValue'
import { applyDbMutationPlan } from '../mutations/commit'
import { mergeDbMutationPlans, planTakingBack } from '../mutations/plan'
import {
  recordSyncMutationWidenHints,
  runSyncMutationRun,
  runSyncMutationWrite,
} from '../mutations/writer'
import { readColumn } from '../orders/keys'
import { fetchUnsyncedRecords } from '../orders/unsyncedRows'
import { describeMerge } from '../replacedValues'
import type { IdentityMergeCase, IdentityMergeKind, ServerHeadCase } from './cases'
import { resolveLocalProductHead } from './heads'
import { rewireCartBusinessIds } from './openCarts'
import type { MergedBusinessIds } from './rewire'
import {
  type RewirePlan,
  readProductCodeMergeRewirePlan,
  readSkuMergeRewirePlan,
  readSkuSupplierMergeRewirePlan,
} from './rewirePlans'
import { planProductMerge, planProductServerHead } from './writes'

/**
 * What differs between the kinds of merge. The sequence itself is shared and stands in
 * mergeOrTakeBack, which gets one of these entries.
 */
interface MergeSteps {
  readonly label: string
  readonly logPrefix: string
  readonly table: string
  readonly readRewirePlan: (database: Database, merge: IdentityMergeCase) => Promise<RewirePlan>
}

/**
 * Keyed by the kind of the conflict, so a new kind does not compile until it has its entry. The
 * table decides where the local row is looked up, and "products" has further effects: its SKUs and
 * supplier prices are treated along with it.
 */
const MERGES: Readonly<Record<IdentityMergeKind, MergeSteps>> = {
  DuplicateProductCode: {
    label: 'ProductCodeMerge',
    logPrefix: '[CODE-MERGE]',
    table: 'products',
    readRewirePlan: readProductCodeMergeRewirePlan,
  },
  DuplicateSkuIdentity: {
    label: 'SkuIdentityMerge',
    logPrefix: '[SKU-MERGE]',
    table: 'product_skus',
    readRewirePlan: readSkuMergeRewirePlan,
  },
  DuplicateSkuSupplierIdentity: {
    label: 'SkuSupplierIdentityMerge',
    logPrefix: '[SKU-SUPPLIER-MERGE]',
    table: 'product_sku_suppliers',
    readRewirePlan: readSkuSupplierMergeRewirePlan,
  },
}

/**
 * The ids are checked before anything is written, and the open carts follow only after the write
 * has succeeded. If the write throws, the carts still name ids that exist here. No merged ids
 * means that nothing was merged, and the carts stay as they are.
 */
export async function resolveIdentityMerge(
  database: Database,
  merge: IdentityMergeCase,
): Promise<void> {
  const steps = MERGES[merge.kind]
  requireCanonicalBusinessIds(merge, steps)
  const mergedIds = await runSyncMutationRun(database, () =>
    runSyncMutationWrite(database, () => mergeOrTakeBack(database, merge, steps)),
  )
  if (mergedIds) rewireCartBusinessIds(mergedIds)
}

/**
 * Planning and withdrawing share one write, so the rows cannot change between being read and being
 * changed. A server head of null is passed on too: the plan then takes back all unsynced rows of
 * the member.
 */
export async function resolveProductHeadServerWins(
  database: Database,
  { rawConflict }: ServerHeadCase,
): Promise<void> {
  const { type, table, entityKey, serverHead } = rawConflict
  const businessId = entityKey.value
  createLogger('ProductConflictSync').info(`[SERVER-WINS] ${type} on ${table}/${businessId}`)
  await runSyncMutationWrite(database, async () => {
    const change = { table, businessId, serverRecord: serverHead }
    await withdrawWork(database, await planProductServerHead(database, change))
  })
}

/**
 * Both ids must be there and must differ. With p1 for both, the maps would name the same id as the
 * one that goes and the one that stays, so this throws before the write begins.
 */
function requireCanonicalBusinessIds(
  { localBusinessId: local, canonicalBusinessId: canonical }: IdentityMergeCase,
  { label }: MergeSteps,
): void {
  if (local !== '' && canonical !== '' && local !== canonical) return
  throw new Error(`[${label}] Missing canonical mapping: local=${local} canonical=${canonical}`)
}

/**
 * Runs inside the caller's write and answers the replaced ids, or nothing if the two were not
 * merged. Both early exits come before the first rewiring is read, so no reference has been
 * touched by then. A missing local row is no reason to stop: rows that name the old id may still
 * be waiting, and the server's row still has to be stored.
 */
async function mergeOrTakeBack(
  database: Database,
  merge: IdentityMergeCase,
  { label, logPrefix, table, readRewirePlan }: MergeSteps,
): Promise<MergedBusinessIds | undefined> {
  const { tenantId, localBusinessId, canonicalBusinessId, serverRecord } = merge
  const key = { tenantId, businessId: localBusinessId }
  const local = await resolveLocalProductHead(database, table, key)
  if (local?.table === 'products' && hasGivenUpValue(local, merge.rawConflict)) return undefined
  // Two that the server knows are two. This one only took a code that is in use.
  if (local && local.syncStatus !== 'created') {
    await takeBackEdit(database, local)
    return undefined
  }
  const ids = `${localBusinessId.slice(0, 8)} → ${canonicalBusinessId.slice(0, 8)}`
  createLogger(label).info(`${logPrefix} ${ids} (${merge.rawConflict.conflictValue})`)

  const { mergedIds, twins, plan: rewiring } = await readRewirePlan(database, merge)
  // Without a local row there are no replaced values of the head to describe, but the twins may
  // still have some.
  const heads = local ? [{ own: local, server: serverRecord }] : []
  // These descriptions are awaited before the plan is applied, since afterwards the local rows
  // would already hold the server's values.
  const replaced = [...heads, ...twins].map(({ own, server }) =>
    describeMerge(database, own, server),
  )
  // Flattening the pairs of a map gives old and new ids alike: p1 → p9 becomes p1, p9. So the
  // hints cover both sides of the merge.
  recordSyncMutationWidenHints(database, {
    tenantId,
    skuBusinessIds: [...mergedIds.skus].flat(),
    productBusinessIds: [...mergedIds.products].flat(),
  })
  const twin = { table, businessId: localBusinessId, serverRecord, rewiring }
  const plan = await planProductMerge(database, twin)
  await rememberDiscardedWork(database, (await Promise.all(replaced)).flat())
  // Parked sales may name products and SKUs, hence one map for both. Their changes join the plan
  // below instead of being written apart, so they cannot be left with ids whose rows are gone.
  const parked = await planParkedSales(
    database,
    new Map([...mergedIds.products, ...mergedIds.skus]),
  )
  await applyDbMutationPlan(database, mergeDbMutationPlans(plan, parked))
  return mergedIds
}

/** The codes of a product's SKUs begin with its own and were changed with it. */
async function takeBackEdit(database: Database, edited: Model): Promise<void> {
  const businessId = readColumn(edited, 'business_id')
  const skus =
    edited.table === 'products'
      ? await fetchUnsyncedRecords(database, 'product_skus', 'product_business_id', businessId)
      : []
  // WatermelonDB keeps the changed columns as one text with commas. It is split so that whole
  // names are compared: "sku,color" counts, a longer name that merely contains "sku" does not.
  // SKUs that are new here have the status "created" and are left out.
  const renamed = skus.filter(
    ({ syncStatus, _raw }) => syncStatus === 'updated' && _raw._changed.split(',').includes('sku'),
  )
  // The edit and the renamed SKUs are taken back in one plan; otherwise the product could have its
  // old code again while its SKUs kept the new one.
  await withdrawWork(database, planTakingBack([edited, ...renamed]))
}

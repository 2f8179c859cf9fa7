/**
 * Stores a pulled page. The object layer's own way doesn't serve: it creates rows before it removes those whose
 * place they take, and a row of this device that comes back counts there as one that was never sent.
 */

import { isProductAggregateTable, type SyncChanges, type SyncRecord } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { requireProjectionWriteContext } from '../../../database/projections/engine/writeContext'
import { uniqueStrings } from '../../../database/projections/unique'
import { fetchInFieldChunks } from '../../../database/queries/chunks'
import {
  type DbMutationPlan,
  emptyDbMutationPlan,
  mergeDbMutationPlans,
  prepareDbMutationPlanOps,
} from '../mutations/plan'
import { forgetRefetched, type RefetchList } from '../mutations/refetchList'
import { runSyncMutationWrite } from '../mutations/writer'
import { readColumn } from '../orders/keys'
import { collectLocalProductHeads } from '../products/heads'
import { commitFirstPage } from './firstPage'
import { type HeadConvergence, planProductHeadConvergence } from './heads'
import { fetchUnknownRecords, planPulledRows, type RowReplacements } from './pulledRows'

export interface PulledPage {
  /** Rows go by their column names. */
  readonly changes: SyncChanges
  /** What the page was asked for by name. */
  readonly refetched: RefetchList
  /** One of many: stock and balances, too, are built once everything is here. */
  readonly areIndexesHeld: boolean
}

/** All of it or nothing, together with what it means for stock and balances. */
export function storePulledPage(database: Database, page: PulledPage): Promise<void> {
  const { changes, refetched, areIndexesHeld } = page
  return runSyncMutationWrite(database, async () => {
    // A newer server may have tables that this version doesn't know.
    const tables = Object.keys(changes).filter((table) =>
      Object.hasOwn(database.schema.tables, table),
    )
    const tablePlans = await Promise.all(tables.map((table) => planTable(database, table, page)))
    const replacements: RowReplacements = new Map(
      tablePlans.flatMap((plan) => [...plan.replacements]),
    )
    const productIds = new Map(tablePlans.flatMap(({ productIds: ids }) => [...ids]))
    const skus = await planSkuRepointing(database, productIds, replacements)

    const plan = mergeDbMutationPlans(...tablePlans.map((one) => one.plan), skus)
    const newRows = areIndexesHeld ? plan.restoreRaws : []
    const restoreRaws = areIndexesHeld ? [] : plan.restoreRaws
    const operations = [
      ...prepareReplacements(replacements),
      ...prepareDbMutationPlanOps({ ...plan, restoreRaws }),
    ]
    if (areIndexesHeld) await commitFirstPage(database, operations, newRows)
    else await requireProjectionWriteContext(database).commit(operations)
    await forgetRefetched(database, refetched)
  })
}

interface TablePlan {
  readonly plan: DbMutationPlan
  readonly replacements: RowReplacements
  /** Rows of products that go, and those in their place. */
  readonly productIds: ReadonlyMap<string, string>
}

async function planTable(
  database: Database,
  table: string,
  { changes, areIndexesHeld }: PulledPage,
): Promise<TablePlan> {
  const { created = [], updated = [], deleted = [] } = changes[table] ?? {}
  const pulled = [...created, ...updated]
  // Without the index that finds them, doubles go at the end of the pull.
  const hasHeads = isProductAggregateTable(table) && !areIndexesHeld
  const heads = hasHeads ? await convergeHeads(database, table, pulled) : undefined
  const rows = pulled.filter((row) => !heads?.consumedRecords.has(row))
  const { plan, replacements } = await planPulledRows(database, table, rows)
  const unknown = await fetchUnknownRecords(database, table, deleted)
  return {
    plan: mergeDbMutationPlans(
      { ...emptyDbMutationPlan(), destroyRecords: unknown },
      heads?.plan ?? emptyDbMutationPlan(),
      plan,
    ),
    replacements,
    productIds: table === 'products' ? (heads?.idReplacements ?? new Map()) : new Map(),
  }
}

async function convergeHeads(
  database: Database,
  table: string,
  incoming: readonly SyncRecord[],
): Promise<HeadConvergence> {
  const businessIds = incoming.map(({ business_id }) => String(business_id ?? ''))
  const tenantIds = uniqueStrings(incoming.map(({ tenant_id }) => String(tenant_id)))
  const heads = await Promise.all(
    tenantIds.map((tenantId) => collectLocalProductHeads(database, table, tenantId, businessIds)),
  )
  const localGroups = new Map(heads.flatMap((groups) => [...groups]))
  return planProductHeadConvergence({ incoming, localGroups, collection: database.get(table) })
}

/** SKUs name their product by its row. Those that the page itself brings are right already. */
async function planSkuRepointing(
  database: Database,
  productIds: ReadonlyMap<string, string>,
  replacements: RowReplacements,
): Promise<DbMutationPlan> {
  const ids = [...productIds.keys()]
  const skus = await fetchInFieldChunks(database, 'product_skus', 'product_id', ids)
  const invisibleFieldUpdates = skus
    .filter((record) => !replacements.has(record))
    .map((record) => {
      const productId = productIds.get(readColumn(record, 'product_id'))
      return { record, assignments: { productId } }
    })
  return { ...emptyDbMutationPlan(), invisibleFieldUpdates }
}

function prepareReplacements(replacements: RowReplacements): readonly Model[] {
  return [...replacements].map(([record, raw]) =>
    record.prepareUpdate(() => {
      Object.assign(record._raw, raw)
    }),
  )
}

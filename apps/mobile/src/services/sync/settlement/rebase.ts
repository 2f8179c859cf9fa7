/**
 * Money was counted towards an order here, and the order's version that it stood on gave way to another
 * device's. The settlement is left without its anchor, and here it is counted towards the order as it is now.
 */

import { generateId } from '@corvane/shared/catalog'
import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { keysToSnakePlain } from '@corvane/shared/records'
import {
  buildModifyEventData,
  getSettlementAllocationDirectionForOrderTable,
} from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import type { SettlementAllocation } from '../../../database/models'
import { normalizeError } from '../../../database/normalizeError'
import { findLatestHeaderByBillNo } from '../../../database/queries/versionedRows'
import { setFields } from '../../../database/recordClass'
import { createLogger } from '../../../log/logger'
import { commitPreparedMutationBatch } from '../mutations/commit'
import { runSyncMutationWrite } from '../mutations/writer'
import { loadAttachedSettlementLedgerRows, loadCancelledSettlementSourceBillNos } from './ledger'
import { collectOrphanUnsyncedLedgerRows, type OrphanGroup } from './orphans'
import { type OrderToRecount, type Recount, recountSettlements } from './recount'
import { prepareSettlementAllocationRow } from './row'
import { readOrderTotal, type SettledOrder, type SettledOrderTable } from './settledOrders'

export interface RebaseStatistics {
  /**
   * Counts unsynced settlements looked at, including those that still have their version.
   */
  readonly scanned: number
  /** New versions of orders. */
  readonly rebased: number
  /** Settlements that have no effect any more; their money stays with the partner as prepayment. */
  readonly dropped: number
  /**
   * Counts orders, not settlements: one failed write adds 1, however many rows the order's group
   * has.
   */
  readonly failed: number
}

/**
 * What one order contributes; scanned is known only for the run as a whole.
 */
type GroupResult = Omit<RebaseStatistics, 'scanned'>

const NOTHING: GroupResult = { rebased: 0, dropped: 0, failed: 0 }
const log = createLogger('SettlementLedgerRebase')

/**
 * One order after another, so that one in trouble doesn't hold up the rest; throws in the end if there was one.
 * The new versions are signed by the user who is signed in: the server accepts no other.
 */
export async function rebaseOrphanSettlementLedgerRows(
  database: Database,
  userId: string,
): Promise<RebaseStatistics> {
  // This first reading only finds out which orders are concerned. The rows themselves are read
  // again inside each order's write.
  const { scanned, groups } = await collectOrphanUnsyncedLedgerRows(database)
  const results: GroupResult[] = []
  for (const group of groups) results.push(await attemptGroup(database, group, userId))
  const countOf = (count: keyof GroupResult) =>
    results.reduce((sum, result) => sum + result[count], 0)
  const statistics = {
    scanned,
    rebased: countOf('rebased'),
    dropped: countOf('dropped'),
    failed: countOf('failed'),
  }
  // A run that finds no orphans leaves no trace in the log.
  if (groups.length > 0) {
    log.info('Rebased orphan settlement ledger rows onto pulled heads', statistics)
  }
  // Thrown only after every group has had its turn. What was committed for other orders stays, and
  // a later run finds just the orphans that remain.
  if (statistics.failed > 0) {
    throw new Error(`Settlement ledger rebase incomplete: ${JSON.stringify(statistics)}`)
  }
  return statistics
}

/**
 * Gives each order a write of its own and turns an error into a count, so that the loop goes on.
 * The failed order's orphans stay where they are.
 */
async function attemptGroup(
  database: Database,
  group: OrphanGroup,
  userId: string,
): Promise<GroupResult> {
  try {
    return await runSyncMutationWrite(database, () => rebaseGroup(database, group, userId))
  } catch (error) {
    const { table, billNo } = group
    const { message } = normalizeError(error)
    const context = { table, billNo, error: message }
    log.error('Failed to rebase orphan ledger rows; leaving them for the next sync', context)
    return { ...NOTHING, failed: 1 }
  }
}

/**
 * Reads, decides and commits within a single write. An order without a usable head only loses its
 * orphans; otherwise they are recounted on top of the head.
 */
async function rebaseGroup(
  database: Database,
  { table, tenantId, billNo }: OrphanGroup,
  userId: string,
): Promise<GroupResult> {
  // Read again: the user may have gone on until this write began.
  const filter = { tenantId, orderTable: table, orderBillNo: billNo }
  // The filter names one order, so there can be no more than one group.
  const [group] = (await collectOrphanUnsyncedLedgerRows(database, filter)).groups
  // Nothing is orphaned any more, for instance because the rows were removed in the meantime.
  if (!group) return NOTHING
  const head = await findLatestHeaderByBillNo(database, table, { tenantId, billNo })
  if (!head || isDocumentTerminalCancelled(head)) {
    log.warn(
      'Orphan ledger rows have no allocatable head; dropping them (REC/PAY stays as prepayment)',
      { table, billNo, rows: group.rows.length, reason: head ? 'cancelled' : 'missing' },
    )
    // Only the settlements go; no version of the order is written.
    await commitPreparedMutationBatch(database, group.rows.map(prepareRemoval))
    return { ...NOTHING, dropped: group.rows.length }
  }
  // Each result says by how much the paid amount changes. With a total of 300 and 250 paid, a
  // settlement of 100 gives a difference of 50 and a paid amount of 300; a further one gives 0.
  const recounts = recountSettlements(group.rows, await readOrder(database, group, head))
  // A new version is needed only where the paid amount moves.
  const counted = recounts.filter(({ difference }) => difference !== 0)
  // The two lists may overlap. A difference of 10 from a valid receipt is only counted, and a
  // difference of 0 is only removed. A voided receipt that gives back 10 is in both: the -10 gets
  // a row of its own, and the old orphan goes.
  const removed = recounts.filter(({ difference, isVoided }) => difference === 0 || isVoided)
  // One batch, so that the order's paid amount and the ledger rows that explain it change together
  // or not at all.
  await commitPreparedMutationBatch(database, [
    ...prepareCountedVersions(database, { table, head, counted, userId }),
    ...removed.map(({ row }) => prepareRemoval(row)),
  ])
  return { ...NOTHING, rebased: counted.length, dropped: removed.length }
}

/**
 * Gathers what recountSettlements needs from the database, so that the counting itself can work on
 * plain values.
 */
async function readOrder(
  database: Database,
  { table, tenantId, billNo, rows }: OrphanGroup,
  head: SettledOrder,
): Promise<OrderToRecount> {
  const attached = await loadAttachedSettlementLedgerRows({
    database,
    table,
    tenantId,
    billNos: [billNo],
  })
  // A source may have several rows on the order: 40 and -15 add up to 25, which is the most that
  // can be taken back for it.
  const settledBySource = new Map<string, number>()
  for (const { sourceBillNo, amount } of attached) {
    settledBySource.set(sourceBillNo, safeAdd(settledBySource.get(sourceBillNo) ?? 0, amount))
  }
  // Asks only about the sources of the orphans, since no others are recounted.
  const voidedSources = await loadCancelledSettlementSourceBillNos({
    database,
    tenantId,
    direction: getSettlementAllocationDirectionForOrderTable(table) ?? 'receipt',
    sourceBillNos: rows.map(({ sourceBillNo }) => sourceBillNo),
  })
  return {
    total: readOrderTotal(table, head),
    paidAmount: head.paidAmount,
    mayOwe: table === 'sales_exchanges',
    settledBySource,
    voidedSources,
  }
}

interface CountedVersions {
  readonly table: SettledOrderTable
  readonly head: SettledOrder
  readonly counted: readonly Recount<SettlementAllocation>[]
  readonly userId: string
}

/** A chain of versions on top of the head, one for each settlement, which stands on it from now on. */
function prepareCountedVersions(
  database: Database,
  { table, head, counted, userId }: CountedVersions,
): readonly Model[] {
  // Without this the head would stop being the latest version and nothing would take its place.
  if (counted.length === 0) return []
  // Exactly one version may be the latest, so the head gives that up in the same batch that
  // creates its successor.
  const operations: Model[] = [head.prepareUpdate((row) => setFields(row, { isLatest: false }))]
  let previous = head
  // With 40 paid and two settlements of 10, the first version has 50 paid and the second 60. Only
  // the last of the chain is marked as the latest.
  counted.forEach((recount, index) => {
    const { paidAmount, status, row, difference, isVoided } = recount
    const changes = { paidAmount, status, operatedBy: userId }
    const isLatest = index === counted.length - 1
    const version = prepareNextVersion(database, table, previous, { changes, isLatest })
    // A voided receipt's orphan has an amount above 0, while the money now goes back. It therefore
    // gets a new row with the action 'cancel', and rebaseGroup removes the orphan. Other
    // settlements keep their row and move to the new version.
    const settlement = isVoided
      ? prepareSettlementAllocationRow({
          database,
          tenantId: row.tenantId,
          shopId: row.shopId,
          orderTable: table,
          orderBillNo: row.orderBillNo,
          orderEvent: version,
          sourceBillNo: row.sourceBillNo,
          action: 'cancel',
          amount: difference,
          operatedBy: userId,
        })
      : prepareAnchoring(row, version, difference)
    operations.push(version, settlement)
    // The next version has to build on this one; built on the head, it would lose the amount just
    // counted.
    previous = version
  })
  return operations
}

/**
 * Copies the previous version's columns and then overrides them, so the order of the spreads
 * matters: first the changes, then the record's own id, sync status and times. The result is only
 * prepared and has to go into the caller's batch.
 */
function prepareNextVersion(
  database: Database,
  table: SettledOrderTable,
  previous: SettledOrder,
  { changes, isLatest }: { readonly changes: object; readonly isLatest: boolean },
): SettledOrder {
  const { sequence, eventId, createdBy } = previous
  const version = buildModifyEventData({ sequence, eventId, createdBy }, changes)
  const now = Date.now()
  // The copied id and sync status must not survive: the version is a record of its own and still
  // has to be sent.
  return database.get<SettledOrder>(table).prepareCreateFromDirtyRaw({
    ...previous._raw,
    ...keysToSnakePlain({ ...version, isLatest }),
    id: generateId(),
    _status: 'created',
    _changed: '',
    created_at: now,
    last_modified: now,
  })
}

/**
 * The amount is replaced too, since the order may take less than before: a settlement of 100 on an
 * order with 50 unpaid is kept as 50.
 */
function prepareAnchoring(
  row: SettlementAllocation,
  { sequence, eventId }: SettledOrder,
  amount: number,
): Model {
  return row.prepareUpdate((anchored) =>
    Object.assign(anchored, { orderSequence: sequence, orderEventId: eventId, amount }),
  )
}

/**
 * Removes the row from the local database outright, without a deletion mark that would be sent at
 * the next sync.
 */
function prepareRemoval(row: Model): Model {
  return row.prepareDestroyPermanently()
}

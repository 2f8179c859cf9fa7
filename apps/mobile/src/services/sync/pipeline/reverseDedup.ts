/**
 * Two devices may void the same receipt, payment or expense, and each writes the reversal. The server keeps one
 * of them; here the others go, or the money would come back twice.
 */

import {
  FINANCIAL_REVERSE_HEADER_TABLES,
  FINANCIAL_REVERSE_SIDE_EFFECT_REFERENCE_TYPES_BY_TABLE,
  isAllowedFinancialReverseSideEffectReferenceType,
  isDeterministicReverseBillNo,
  readFinancialReverseSideEffectBusinessKey,
} from '@corvane/shared/ledger'
import { camelToSnake } from '@corvane/shared/records'
import {
  type RowIdsByTable,
  readSyncRecordField,
  type SyncChanges,
  type SyncReplay,
} from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { uniqueBy } from '../../../database/projections/unique'
import { findOptionalById } from '../../../database/queries/versionedRows'
import { createLogger } from '../../../log/logger'
import { uniqueRecords } from '../intents/giveUp/purgePlan'
import { applyDbMutationPlan } from '../mutations/commit'
import { planAppendOnlyOrphanConvergence } from '../mutations/eventChain'
import { runSyncMutationWrite } from '../mutations/writer'

/** What two rows have in common that say the same thing. */
interface Reversal {
  /**
   * Names as the database has them, since fetchDoubles turns each entry into a condition of its
   * query.
   */
  readonly table: string
  readonly columns: Readonly<Record<string, string>>
}

interface KeptReversal extends Reversal {
  /** The server's row. */
  readonly keptId: string
}

type Row = Readonly<Record<string, unknown>>

/**
 * Pulled rows of other tables are never looked at.
 */
const REVERSAL_TABLES = [
  ...FINANCIAL_REVERSE_HEADER_TABLES,
  ...Object.keys(FINANCIAL_REVERSE_SIDE_EFFECT_REFERENCE_TYPES_BY_TABLE),
]
const log = createLogger('FinancialReverseDedup')

/** After a page was stored; the first pull needs none of it. Answers how many rows went. */
export async function reconcileFromPull(database: Database, changes: SyncChanges): Promise<number> {
  // Two pulled rows with the same columns must end up as one reversal. Asked for separately, each
  // would find the other as its double, and both would go.
  const pulled = REVERSAL_TABLES.flatMap((table) => {
    const { created = [], updated = [] } = changes[table] ?? {}
    return [...created, ...updated].flatMap((row) => keptReversalOf(table, row))
  })
  // Should the server have two itself, one of them stays.
  const reversals = uniqueBy(pulled, ({ table, columns }) => JSON.stringify([table, columns]))
  if (reversals.length === 0) return 0
  // Looking and removing share one write, so what is removed is what was just read.
  return runSyncMutationWrite(database, async () => {
    const doubles = await Promise.all(reversals.map((one) => fetchDoubles(database, one)))
    return removeDoubles(database, doubles.flat())
  })
}

/** After a push. Answers the rows that went, which therefore can't be marked as sent. */
export async function convergeDuplicateFinancialReverseReplays(
  database: Database,
  replays: readonly SyncReplay[],
): Promise<RowIdsByTable> {
  // The other reasons are dealt with by convergeIdempotentReplays, which passes its whole list on
  // to here.
  const repeated = replays.filter(
    ({ reason, canonicalRecordId }) =>
      reason === 'duplicate_financial_reverse' && canonicalRecordId !== '',
  )
  if (repeated.length === 0) return {}
  return runSyncMutationWrite(database, async () => {
    const found = await Promise.all(repeated.map((replay) => fetchRepeated(database, replay)))
    // The same row may be found more than once, by one replay or by several. It has to go into the
    // plan, and into the answer, once.
    const doubles = uniqueRecords(found.flat())
    await removeDoubles(database, doubles)
    const tables = new Set(doubles.map(({ table }) => table))
    // Grouped by table, because sendChanges joins these ids with the rejected ones, and the push
    // then leaves them out when it marks rows as synced.
    return Object.fromEntries(
      [...tables].map((table) => [
        table,
        doubles.filter((row) => row.table === table).map(({ id }) => id),
      ]),
    )
  })
}

/** The row that the server left out, and all others that say the same. */
async function fetchRepeated(
  database: Database,
  { table, canonicalRecordId, skippedRecordId }: SyncReplay,
): Promise<readonly Model[]> {
  // A replay brings only ids, so what the row says is read from the device's own copy. If that is
  // gone, its doubles are not searched for either.
  const skipped = await findOptionalById(database.get(table), skippedRecordId)
  const reversal = skipped && reversalOf(table, skipped._raw)
  // With both ids the same, the row left out is the very one to keep, and removing it would leave
  // no reversal at all.
  if (!reversal || skippedRecordId === canonicalRecordId) return []
  // The query spares only the kept id and so usually finds the skipped row again: with 'own'
  // skipped and 'other' kept, this can be own, own. The caller sorts that out.
  return [skipped, ...(await fetchDoubles(database, { ...reversal, keptId: canonicalRecordId }))]
}

/**
 * A list of one or none, for flatMap. A row that the server has deleted can't stand in for others:
 * they would go and nothing would be left in their place.
 */
function keptReversalOf(table: string, row: Row): readonly KeptReversal[] {
  const keptId = readSyncRecordField(row, 'id')
  const reversal = reversalOf(table, row)
  const isDeleted = row.is_deleted ?? row.isDeleted
  return reversal && keptId !== '' && !isDeleted ? [{ ...reversal, keptId }] : []
}

/**
 * Documents are recognised by their bill number, which has to be one derived for a reversal.
 * Everything else is recognised by its business key, whose reference type must be allowed for that
 * table. An ordinary sale fails that test and gives undefined, so it is never compared with
 * anything.
 */
function reversalOf(table: string, row: Row): Reversal | undefined {
  if (FINANCIAL_REVERSE_HEADER_TABLES.has(table)) {
    const billNo = readSyncRecordField(row, 'bill_no', 'billNo')
    const tenantId = readSyncRecordField(row, 'tenant_id', 'tenantId')
    if (tenantId === '' || !isDeterministicReverseBillNo(billNo)) return undefined
    return { table, columns: { tenant_id: tenantId, bill_no: billNo } }
  }
  const key = readFinancialReverseSideEffectBusinessKey(row)
  if (!key || !isAllowedFinancialReverseSideEffectReferenceType(table, key.referenceType)) {
    return undefined
  }
  const columns = Object.entries(key).map(([field, value]) => [camelToSnake(field), value])
  return { table, columns: Object.fromEntries(columns) }
}

/**
 * Finds sent and unsent rows alike. Those already marked as deleted are left as they are.
 */
function fetchDoubles(
  database: Database,
  { table, columns, keptId }: KeptReversal,
): Promise<readonly Model[]> {
  const isSame = Object.entries(columns).map(([column, value]) => Q.where(column, value))
  const isOther = [Q.where('is_deleted', false), Q.where('id', Q.notEq(keptId))]
  return database
    .get(table)
    .query(...isSame, ...isOther)
    .fetch()
}

/**
 * Both callers have opened the write before they come here. The number answered is that of the
 * rows handed in, so a row listed twice would count twice.
 */
async function removeDoubles(database: Database, doubles: readonly Model[]): Promise<number> {
  const label = 'financial-reverse-orphan'
  const plan = planAppendOnlyOrphanConvergence(doubles, label, '[FinancialReverseDedup]')
  await applyDbMutationPlan(database, plan)
  if (doubles.length > 0) {
    log.info('[DEDUP] Removed orphan financial reverse rows', { deduped: doubles.length })
  }
  return doubles.length
}

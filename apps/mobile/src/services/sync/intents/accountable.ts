/**
 * Every repair says what it was for: to the user whose work it gives up, and in the run log, which is all that a shop
 * can show when something is missing.
 */

import type { SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { findOptionalById } from '../../../database/queries/versionedRows'
import { createLogger } from '../../../log/logger'
import { describeThings } from '../describeThings'
import { getActiveSyncMutationRun } from '../mutations/writer'
import { readColumn } from '../orders/keys'
import { reasonOfConflict } from '../withdrawal'
import { type ConflictIntent, readRecordId } from './group/records'
import type { IntentOutcome } from './outcome'

const log = createLogger('ConflictSettlement')

export async function repairAccountably(
  database: Database,
  intent: ConflictIntent,
  decision: string,
  repair: () => Promise<IntentOutcome>,
): Promise<IntentOutcome> {
  const names = await Promise.all(
    intent.conflicts.map((conflict) => nameConflict(database, conflict)),
  )
  const outcome = await repairFor(database, intent.conflicts, repair)
  const isSettled = outcome.status === 'handled' || outcome.status === 'cleanupApplied'
  for (const [place, conflict] of intent.conflicts.entries()) {
    log.info(isSettled ? 'Conflict settled' : 'Conflict left open', {
      table: conflict.table,
      name: names[place],
      decision,
      type: conflict.type,
      code: reasonOfConflict(conflict).code,
    })
  }
  return outcome
}

/** What is given up meanwhile was given up for these conflicts. */
export function repairFor<Answer>(
  database: Database,
  conflicts: readonly SyncConflict[],
  repair: () => Promise<Answer>,
): Promise<Answer> {
  const run = getActiveSyncMutationRun(database)
  // The others often follow from a refusal, which says most.
  const told = conflicts.find(({ type }) => type === 'rejected_mutation') ?? conflicts[0]
  return run ? run.repairFor(told && reasonOfConflict(told), repair) : repair()
}

/** Before the repair, which may remove the row. */
async function nameConflict(database: Database, conflict: SyncConflict): Promise<string> {
  if ('entityKey' in conflict && conflict.entityKey?.field === 'bill_no') {
    return conflict.entityKey.value
  }
  const id = readRecordId(conflict)
  if (!Object.hasOwn(database.schema.tables, conflict.table)) return id
  const row = await findOptionalById(database.get(conflict.table), id)
  if (!row) return id
  const [thing] = await describeThings(database, [row])
  return readColumn(row, 'bill_no') || thing?.name || id
}

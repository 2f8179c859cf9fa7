import type { Database } from '@nozbe/watermelondb'

/**
 * Lets SQLite look at how much the tables hold, so that it takes the right index. It does so only where
 * that changed a lot, and looks at a few hundred entries of each index.
 */
export async function ensurePlannerStats(
  database: Database,
  { reason, log }: { readonly reason: string; readonly log: Pick<Console, 'warn'> },
): Promise<void> {
  try {
    const sqlString = 'pragma analysis_limit = 400; pragma optimize = 0x10002'
    await database.adapter.unsafeExecute({ sqlString })
  } catch (error) {
    // On a full disk the shop must still be able to look up its sales, if slowly.
    log.warn('Planner statistics not refreshed', { reason, error })
  }
}

/** What else has to happen once a sale is stored: the writer doesn't know, others register it here. */

import type { Database, Model } from '@nozbe/watermelondb'

/** May be called again while an earlier call is still running. */
export type PostCommitHook = (database: Database, committed: readonly Model[]) => unknown

const hooks: PostCommitHook[] = []

/** The answer takes the hook out again. */
export function registerPostCommitHook(hook: PostCommitHook): () => void {
  hooks.push(hook)
  let isRegistered = true
  return () => {
    if (isRegistered) hooks.splice(hooks.indexOf(hook), 1)
    isRegistered = false
  }
}

/** One hook after the other. The rows are stored, so a hook that fails is logged and changes nothing. */
export async function runPostCommitHooks(
  database: Database,
  committed: readonly Model[],
  log: Pick<Console, 'error'>,
): Promise<void> {
  if (committed.length === 0) return
  for (const hook of [...hooks]) {
    try {
      await hook(database, committed)
    } catch (error) {
      log.error('post-commit hook failed', error)
    }
  }
}

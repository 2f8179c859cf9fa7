import type { Database } from '@nozbe/watermelondb'

interface GroupsNotifications {
  experimentalBatchNotifications<Answer>(work: () => Promise<Answer>): Promise<Answer>
}

/** Screens hear of everything that `work` commits when it has ended, not of the steps between. */
export function groupNotifications<Answer>(
  database: Database,
  work: () => Promise<Answer>,
): Promise<Answer> {
  if (!groupsNotifications(database))
    throw new Error('The object layer can no longer group changes')
  return database.experimentalBatchNotifications(work)
}

function groupsNotifications(database: Database): database is Database & GroupsNotifications {
  return 'experimentalBatchNotifications' in database
}

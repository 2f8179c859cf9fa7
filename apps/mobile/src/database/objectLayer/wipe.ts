import type { Database } from '@nozbe/watermelondb'
import { BehaviorSubject, NEVER, type Observable, switchMap } from 'rxjs'

const filled = new WeakMap<Database, BehaviorSubject<boolean>>()

/**
 * Empties the open database, for the next user of the device. The only way to do it: the object layer
 * tells nobody of a wipe, so its live queries would go on showing the rows of the user before.
 */
export function wipeDatabase(database: Database): Promise<void> {
  return database.write(async () => {
    const { adapter } = database
    const isFilled = isFilled$(database)
    isFilled.next(false)
    try {
      await database.unsafeResetDatabase()
    } finally {
      // After a failed wipe the object layer would refuse every call until the application restarts.
      database.adapter = adapter
      isFilled.next(true)
    }
  }, 'wipe')
}

/** Follows the stream, ends it before a wipe and begins it anew on the emptied database. */
export function restartedByWipe<Value>(
  database: Database,
  stream: Observable<Value>,
): Observable<Value> {
  return isFilled$(database).pipe(switchMap((isFilled) => (isFilled ? stream : NEVER)))
}

function isFilled$(database: Database): BehaviorSubject<boolean> {
  const known = filled.get(database)
  if (known !== undefined) return known
  const isFilled = new BehaviorSubject(true)
  filled.set(database, isFilled)
  return isFilled
}

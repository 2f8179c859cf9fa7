/*
 * Tells a component whether anything is unsent, by asking the database again after changes in any
 * of its tables. Changes are thinned out, turned into answers, and passed to React only when the
 * answer differs.
 */
import type { Database } from '@nozbe/watermelondb'
import { useEffect, useState } from 'react'
import { distinctUntilChanged, type Observable, switchMap, throttleTime } from 'rxjs'
import { useDatabase } from '../../../database/DatabaseProvider'
import { hasUnsentChanges } from '../../../database/objectLayer/unsentChanges'
import { restartedByWipe } from '../../../database/objectLayer/wipe'
import { createLogger } from '../../../log/logger'

/** A download changes many rows one after another. */
const PAUSE = 500

const logger = createLogger('useHasUnsentWork')

/** Whether this device has work that the server lacks. */
export function useHasUnsentWork(): boolean {
  const database = useDatabase()
  // False until the first answer has come.
  const [hasUnsentWork, setHasUnsentWork] = useState(false)
  useEffect(() => {
    const subscription = observeHasUnsentWork(database).subscribe({
      next: setHasUnsentWork,
      error: (error) => logger.error('Unsent work could not be looked for', error),
    })
    return () => subscription.unsubscribe()
  }, [database])
  return hasUnsentWork
}

function observeHasUnsentWork(database: Database): Observable<boolean> {
  const changes = database.withChangesForTables(Object.keys(database.schema.tables))
  // The first change asks at once, and the trailing one makes sure that the last change is not
  // missed: changes at 0, 100 and 400 ms ask at 0 and about 500. A newer question drops the answer
  // to an older one.
  const answers = changes.pipe(
    throttleTime(PAUSE, undefined, { leading: true, trailing: true }),
    switchMap(() => hasUnsentChanges(database)),
    distinctUntilChanged(),
  )
  return restartedByWipe(database, answers)
}

/**
 * Documents arrive page by page, each of them whole. Until the last page is here the later ones are missing, so that
 * balances and stock are those of an earlier moment; also after the application was closed in between.
 */

import type { Database } from '@nozbe/watermelondb'
import { localStorageKey } from '@nozbe/watermelondb/Database/LocalStorage'
import { distinctUntilChanged, type Observable, Subject, startWith, switchMap } from 'rxjs'

const UNFINISHED_PULL = localStorageKey<true>('__corvane_unfinished_pull')
const changes = new WeakMap<Database, Subject<void>>()

/** For whoever shows balances or stock. */
export function observeIsPullUnfinished(database: Database): Observable<boolean> {
  return changesOf(database).pipe(
    startWith(undefined),
    switchMap(() => readIsPullUnfinished(database)),
    distinctUntilChanged(),
  )
}

/** To be called before a page is stored that is not the last. */
export async function beginUnfinishedPull(database: Database): Promise<void> {
  if (await readIsPullUnfinished(database)) return
  await database.localStorage.set(UNFINISHED_PULL, true)
  changesOf(database).next()
}

/** To be called when the last page is stored. */
export async function endUnfinishedPull(database: Database): Promise<void> {
  if (!(await readIsPullUnfinished(database))) return
  await database.localStorage.remove(UNFINISHED_PULL)
  changesOf(database).next()
}

async function readIsPullUnfinished(database: Database): Promise<boolean> {
  return (await database.localStorage.get(UNFINISHED_PULL)) === true
}

function changesOf(database: Database): Subject<void> {
  const known = changes.get(database)
  if (known) return known
  const created = new Subject<void>()
  changes.set(database, created)
  return created
}

/** Live queries as the object layer alone doesn't have them: they fail aloud and outlive a wipe. */

import type { Collection, Database, Model, Query } from '@nozbe/watermelondb'
import {
  asapScheduler,
  auditTime,
  combineLatest,
  debounceTime,
  map,
  merge,
  Observable,
  Subject,
  skip,
  startWith,
  switchMap,
} from 'rxjs'
import type { TableName } from '../schema/tables'
import { restartedByWipe } from './wipe'

const reloads = new WeakMap<Database, Subject<void>>()

/**
 * The rows of the queries, one query after the other; again whenever a row comes, goes or changes in one
 * of the columns. Without columns any change counts. A write that concerns several queries is told once.
 * A query that fails ends the stream with its error.
 */
export function observeRows<Row extends Model>(
  queries: readonly [Query<Row>, ...Query<Row>[]],
  columns?: readonly string[],
): Observable<readonly Row[]> {
  const rows = combineLatest(queries.map((query) => followQuery(query, columns))).pipe(
    auditTime(0, asapScheduler),
    map((lists) => lists.flat()),
  )
  const { database } = queries[0].collection
  const reloaded = reloadsOf(database).pipe(
    startWith(undefined),
    switchMap(() => rows),
  )
  return restartedByWipe(database, reloaded)
}

/**
 * For reads that make no records: tells at once to read, and again when the tables have changed and then been
 * quiet for a moment. An emptied database has changed too.
 */
export function observeTables(
  database: Database,
  tables: readonly TableName[],
  quietMs: number,
): Observable<void> {
  const changes = changesOf(database, tables).pipe(debounceTime(quietMs), startWith(undefined))
  return restartedByWipe(database, changes)
}

/** For those who must drop at once what they are reading. */
export function observeTableChanges(
  database: Database,
  tables: readonly string[],
): Observable<void> {
  const changes = changesOf(database, tables).pipe(startWith(undefined))
  // An emptied database begins anew, and has changed; the first beginning is no change.
  return restartedByWipe(database, changes).pipe(skip(1))
}

/** For rows that were stored past the object layer: all live queries read anew. */
export function reloadLiveQueries(database: Database): void {
  reloadsOf(database).next()
}

function changesOf(database: Database, tables: readonly string[]): Observable<void> {
  const changed = tables.map((table) => database.get(table).changes)
  return merge(...changed, reloadsOf(database)).pipe(map(() => undefined))
}

function reloadsOf(database: Database): Subject<void> {
  const known = reloads.get(database)
  if (known) return known
  const subject = new Subject<void>()
  reloads.set(database, subject)
  return subject
}

function followQuery<Row extends Model>(
  query: Query<Row>,
  columns: readonly string[] = Object.keys(query.collection.schema.columns),
): Observable<readonly Row[]> {
  return new Observable((subscriber) =>
    withFailures(query, (error) => subscriber.error(error)).experimentalSubscribeWithColumns(
      [...columns],
      (rows) => subscriber.next(rows),
    ),
  )
}

/** The object layer logs the failure of a live query and emits nothing. This copy of the query tells it. */
function withFailures<Row extends Model>(
  query: Query<Row>,
  onFailure: (error: Error) => void,
): Query<Row> {
  const fetchQuery: Collection<Row>['_fetchQuery'] = (asked, callback) =>
    query.collection._fetchQuery(asked, (result) =>
      'error' in result ? onFailure(result.error) : callback(result),
    )
  const collection = Object.create(query.collection, { _fetchQuery: { value: fetchQuery } })
  return Object.create(query, { collection: { value: collection } })
}

import type { DependencyList } from 'react'
import { switchMap } from 'rxjs'
import { useDatabase } from '../database/DatabaseProvider'
import { observeTables } from '../database/objectLayer/liveQueries'
import type { TableName } from '../database/schema/tables'
import { useObservable } from '../queries/useObservable'

export interface LocalAnswer<Data> {
  /** Undefined until what was asked is there: the figures of an earlier question would be taken for its own. */
  readonly data: Data | undefined
  readonly failed: boolean
  readonly retry: () => void
}

const QUIET_MS = 300

/** What the read comes to, read anew whenever one of the tables has changed. `inputs` are what it depends on. */
export function useLiveRead<Data>(
  read: () => Promise<Data>,
  tables: readonly TableName[],
  inputs: DependencyList,
): LocalAnswer<Data> {
  const database = useDatabase()
  const { value, loading, error, retry } = useObservable<Data | undefined>(
    () => observeTables(database, tables, QUIET_MS).pipe(switchMap(read)),
    [database, ...inputs],
    undefined,
  )
  return { data: loading || error ? undefined : value, failed: error !== undefined, retry }
}

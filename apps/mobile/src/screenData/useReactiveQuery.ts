import type { Model, Query } from '@nozbe/watermelondb'
import type { DependencyList } from 'react'
import { map, of } from 'rxjs'
import { observeRows } from '../database/objectLayer/liveQueries'
import { useObservable } from '../queries/useObservable'

/** What the rows of a live query come to; the initial value until they are read, and without a query. */
export function useReactiveQuery<Row extends Model, Value>(
  createQuery: () => Query<Row> | undefined,
  select: (rows: readonly Row[]) => Value,
  initialValue: Value,
  inputs: DependencyList,
): Value {
  const { value } = useObservable(
    () => {
      const query = createQuery()
      return query ? observeRows([query]).pipe(map(select)) : of(initialValue)
    },
    inputs,
    initialValue,
  )
  return value
}

/*
 * Gives a component the live list of an entity, at first with a cached snapshot or an empty list
 * until the stream answers.
 */
import { useDatabase } from '../database/DatabaseProvider'
import {
  type EntityListOptions,
  type EntityRecord,
  getCachedEntityListSnapshot,
  observeEntityList$,
} from './entityLists'
import type { SearchEntity } from './search/searchConfigs'
import { useObservable } from './useObservable'

export interface EntityList<Row> {
  readonly data: readonly Row[]
  readonly loading: boolean
  readonly error: unknown
}

export function useEntityList<Entity extends SearchEntity>(
  entity: Entity,
  options: EntityListOptions<Entity>,
): EntityList<EntityRecord<Entity>> {
  const database = useDatabase()
  // The options go in one by one: a new but equal object on each render would otherwise open a new
  // stream every time.
  const { tenantId, keyword, limit, inputSource } = options
  const { value, loading, error } = useObservable(
    () => observeEntityList$(database, entity, options),
    [database, entity, tenantId, keyword, limit, inputSource],
    getCachedEntityListSnapshot(entity, options) ?? [],
  )
  return { data: value, loading, error }
}

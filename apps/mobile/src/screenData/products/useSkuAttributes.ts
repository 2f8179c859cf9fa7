/*
 * Turns the colour and size ids of SKUs into names. A live query on both tables gives the lasting
 * answer; until it arrives, the names come from the attribute store, provided it holds all that
 * are asked for. If it lacks one, the view is empty and marked as loading. The ids are made
 * distinct and sorted first, so the same set in another order doesn't start a new query.
 */
import type { SkuCatalogColor, SkuCatalogSize } from '@corvane/shared/catalog'
import { type Database, Q } from '@nozbe/watermelondb'
import { combineLatest, map, type Observable, of } from 'rxjs'
import { useShallow } from 'zustand/react/shallow'
import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { useDatabase } from '../../database/DatabaseProvider'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { observeFieldChunks$ } from '../../database/queries/liveChunks'
import { useObservable } from '../../queries/useObservable'

interface SkuAttributeIds {
  readonly colorId: string | null
  readonly sizeId: string | null
}

export interface SkuColorSizeView {
  readonly colors: readonly SkuCatalogSize[]
  readonly sizes: readonly SkuCatalogSize[]
  readonly loading: boolean
}

const NONE: SkuColorSizeView = { colors: [], sizes: [], loading: false }
const LOADING: SkuColorSizeView = { ...NONE, loading: true }

/** The colours and sizes of the SKUs by name. Those of the SKUs before are never shown. */
export function useSkuColorSizeAttributes(
  skus: readonly SkuAttributeIds[],
  tenantId: string,
): SkuColorSizeView {
  const database = useDatabase()
  const { colorIds, sizeIds } = collectSkuColorSizeIds(skus)
  // `combineLatest` gives its first view once colours and sizes have both answered, so a
  // half-filled view isn't shown.
  const { value, loading } = useObservable<SkuColorSizeView>(
    () =>
      combineLatest({
        colors: observeAttributes(database, 'colors', tenantId, colorIds),
        sizes: observeAttributes(database, 'sizes', tenantId, sizeIds),
        loading: of(false),
      }),
    [database, tenantId, colorIds.join(), sizeIds.join()],
    NONE,
  )
  const { globalColors, globalSizes } = useAttributesSnapshot()
  // Comes after the hooks, which must run at each drawing. SKUs without attributes are a finished
  // answer, not a loading one.
  if (colorIds.length + sizeIds.length === 0) return NONE
  if (!loading) return value
  // The names of nearly all are in memory already: nobody need wait for another read.
  const colors = pickNamed(globalColors, colorIds)
  const sizes = pickNamed(globalSizes, sizeIds)
  // An empty list still counts as found, so SKUs with colours but no sizes can be answered from
  // memory.
  return colors && sizes ? { colors, sizes, loading: false } : LOADING
}

/** Undefined where one isn't among them. */
function pickNamed(
  attributes: readonly (SkuCatalogColor & Partial<SkuCatalogSize>)[],
  ids: readonly string[],
): readonly SkuCatalogSize[] | undefined {
  // The result keeps the order of the store, not that of the ids.
  const known = attributes.filter(({ id }) => ids.includes(id))
  // The ids are distinct, so comparing counts is enough: with red and blue asked for and only red
  // known, 1 < 2 gives undefined.
  if (known.length < ids.length) return undefined
  // The store's colours need not have a `sortOrder`; 0 stands in for it, so both sources give the
  // same shape.
  return known.map(({ id, name, sortOrder = 0 }) => ({ id, name, sortOrder }))
}

function collectSkuColorSizeIds(skus: readonly SkuAttributeIds[]) {
  return {
    colorIds: [...uniqueNonEmptyStrings(skus.map(({ colorId }) => colorId))].sort(),
    sizeIds: [...uniqueNonEmptyStrings(skus.map(({ sizeId }) => sizeId))].sort(),
  }
}

/** All colours and sizes of the tenant. */
export function useAttributesSnapshot() {
  // The selector builds a new object each time. `useShallow` compares its two lists instead, so
  // other changes in the store cause no drawing.
  return useAttributeStore(
    useShallow(({ globalColors, globalSizes }) => ({ globalColors, globalSizes })),
  )
}

function observeAttributes(
  database: Database,
  table: 'colors' | 'sizes',
  tenantId: string,
  ids: readonly string[],
): Observable<readonly SkuCatalogSize[]> {
  // Answers with an empty list instead of staying silent, as `combineLatest` would otherwise wait
  // for it.
  if (!tenantId) return of([])
  return observeFieldChunks$({
    database,
    table,
    fieldName: 'id',
    ids,
    baseClauses: [Q.where('tenant_id', tenantId), Q.where('is_deleted', false)],
    observeColumns: ['name', 'sort_order'],
  }).pipe(map((rows) => rows.map(({ id, name, sortOrder }) => ({ id, name, sortOrder }))))
}

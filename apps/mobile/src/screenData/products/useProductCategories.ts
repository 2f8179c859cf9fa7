/*
 * Watches the product categories of the signed-in tenant and reduces the rows to id and name for
 * display. Without a tenant it answers an empty list and makes no query.
 */
import { Q } from '@nozbe/watermelondb'
import { map, of } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeRows } from '../../database/objectLayer/liveQueries'
import { liveByTenant } from '../../database/queries/liveRows'
import { useObservable } from '../../queries/useObservable'
import { useSessionShop } from '../../services/session/useSessionShop'

export interface ShownCategory {
  readonly id: string
  readonly name: string
}

/**
 * One shared array, so that the empty list keeps its identity between renders.
 */
const NONE: readonly ShownCategory[] = []

/** The categories of the tenant, in the order that the shop has given them. */
export function useProductCategories() {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const { value: categories, loading } = useObservable(
    () => {
      if (!tenantId) return of(NONE)
      // Categories with the same sort_order fall back on their age, oldest first, which keeps
      // their order steady.
      const inOrder = [Q.sortBy('sort_order', Q.asc), Q.sortBy('created_at', Q.asc)]
      const query = liveByTenant(database, 'product_categories', tenantId, ...inOrder)
      return observeRows([query], ['name', 'sort_order']).pipe(
        map((rows) => rows.map(({ id, name }) => ({ id, name }))),
      )
    },
    [database, tenantId],
    NONE,
  )
  return { categories, loading }
}

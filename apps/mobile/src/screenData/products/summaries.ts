/** The stock of the products in a list, which is known page by page. */

import type { Database } from '@nozbe/watermelondb'
import { debounceTime, map, type Observable, startWith, switchMap, tap } from 'rxjs'
import { observeTableChanges } from '../../database/objectLayer/liveQueries'
import { uniqueNonEmptyStrings } from '../../database/queries/chunks'
import type { ShopOfTenant } from '../../queries/stock/productBalances'
import {
  type ProductInventorySummary,
  queryProductInventorySummaries,
} from '../../queries/stock/products'

/**
 * A list is pending as a whole until its first page is there. From then on it is ready, and what
 * is still lacking is named in pendingIds.
 */
export type ProductInventorySummaryState =
  | { readonly status: 'pending' }
  | {
      readonly status: 'ready'
      readonly byProductId: Readonly<Record<string, ProductInventorySummary>>
      /** Of pages that are still being read. */
      readonly pendingIds?: ReadonlySet<string> | undefined
    }

export interface ProductInventorySummaryPage {
  readonly ids: readonly string[]
  /** Missing while it is being read. */
  readonly snapshot?: Readonly<Record<string, ProductInventorySummary>> | undefined
}

/**
 * A change in any of these makes the figures read so far count as out of date.
 */
const STOCK_TABLES = ['product_inventory_balances', 'stock_movements', 'product_skus']
const QUIET_MS = 150

function getStableSortedProductBusinessIds(
  productBusinessIds: readonly string[],
): readonly string[] {
  // Copied before sorting, because sort works in place. Blanks and duplicates are gone first, so
  // ['b', '', 'a', 'b'] becomes ['a', 'b'].
  return [...uniqueNonEmptyStrings(productBusinessIds)].sort((a, b) => a.localeCompare(b))
}

/** Equal for the same products in any order. */
export function buildSortedProductIdsKey(productBusinessIds: readonly string[]): string {
  return JSON.stringify(getStableSortedProductBusinessIds(productBusinessIds))
}

export function initialProductInventorySummaryState(
  productBusinessIds: readonly string[],
): ProductInventorySummaryState {
  const isEmpty = uniqueNonEmptyStrings(productBusinessIds).length === 0
  return isEmpty ? { status: 'ready', byProductId: {} } : { status: 'pending' }
}

export function mergeProductInventorySummaryPages(
  pages: readonly ProductInventorySummaryPage[],
): ProductInventorySummaryState {
  const missing = pages.filter(({ snapshot }) => !snapshot)
  // The length is tested too, since with no pages 0 missing of 0 would otherwise pass for pending
  // and an empty list would wait forever.
  if (pages.length > 0 && missing.length === pages.length) return { status: 'pending' }
  // Object.assign skips the undefined snapshots of missing pages. Where a product is in two pages,
  // the later one wins.
  const byProductId = Object.assign({}, ...pages.map(({ snapshot }) => snapshot))
  const pendingIds = new Set(missing.flatMap(({ ids }) => ids))
  // The key is left out altogether when nothing is pending.
  return { status: 'ready', byProductId, ...(pendingIds.size > 0 && { pendingIds }) }
}

/** Follows the stock of a list that may grow: of products that it had before nothing is read again. */
export function createProductSummaries(database: Database, shop: ShopOfTenant) {
  // Figures stay in known after a change, so the list keeps showing the old ones until new ones
  // arrive. upToDate alone decides what is read again.
  let known: Readonly<Record<string, ProductInventorySummary>> = {}
  let upToDate = new Set<string>()
  // The marks are dropped at once, before the debounce, so that a read started within the quiet
  // time does not take old figures for current. The debounce then turns a burst of writes into one
  // new read, and startWith sets off the first.
  const changes = observeTableChanges(database, STOCK_TABLES).pipe(
    tap(() => {
      upToDate = new Set()
    }),
    debounceTime(QUIET_MS),
    startWith(undefined),
  )

  const readMissing = async (ids: readonly string[]) => {
    // The set is held on to across the await. If a change replaces upToDate meanwhile, the ids are
    // marked in the old set and the next read fetches them again.
    const current = upToDate
    const productBusinessIds = ids.filter((id) => !current.has(id))
    const read = await queryProductInventorySummaries(database, { ...shop, productBusinessIds })
    known = { ...known, ...read }
    for (const id of productBusinessIds) current.add(id)
  }

  const describe = (ids: readonly string[]) => {
    // Splits the list into a page that is read and one that is not. Empty pages are filtered out,
    // so a list of blank ids merges to ready, not pending.
    const isKnown = (id: string) => Object.hasOwn(known, id)
    return mergeProductInventorySummaryPages(
      [
        { ids: ids.filter(isKnown), snapshot: known },
        { ids: ids.filter((id) => !isKnown(id)) },
      ].filter((page) => page.ids.length > 0),
    )
  }

  return (productBusinessIds: readonly string[]): Observable<ProductInventorySummaryState> => {
    const ids = uniqueNonEmptyStrings(productBusinessIds)
    // The second startWith describes the list before anything is read: a list grown from 20 to 40
    // products shows the 20 known ones immediately and has the others pending.
    return changes.pipe(
      switchMap(() => readMissing(ids)),
      startWith(undefined),
      map(() => describe(ids)),
    )
  }
}

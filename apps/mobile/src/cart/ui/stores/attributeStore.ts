/** The colours and sizes of the tenant as they are now, and those that a cart line has just made up. */

import {
  cleanAttributeName,
  type SkuCatalogColor,
  type SkuCatalogSize,
} from '@corvane/shared/catalog'
import { ownValue } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { combineLatest, map, type Observable, type Subscription } from 'rxjs'
import { create } from 'zustand'
import { observeRows } from '../../../database/objectLayer/liveQueries'
import { liveByTenant } from '../../../database/queries/liveRows'
import { createLogger } from '../../../log/logger'
import { isTemporaryAttributeId } from '../attributes/temporary'

export type AttributeType = 'color' | 'size'
/**
 * One shape serves both kinds, so a colour may come without `sortOrder`; the store then fills in
 * 0.
 */
export type AttributeItem = SkuCatalogColor & Partial<SkuCatalogSize>

export interface TypedAttribute {
  readonly type: AttributeType
  readonly item: AttributeItem
}

export interface AttributeLists {
  readonly globalColors: readonly SkuCatalogColor[]
  readonly globalSizes: readonly SkuCatalogSize[]
  /** A scope without a list of its own reads the global one. */
  readonly scopedColorsByScope: Scoped<SkuCatalogColor>
  readonly scopedSizesByScope: Scoped<SkuCatalogSize>
  /** Empty while the store holds no tenant. */
  readonly tenantId: string
}

export interface AttributeStore extends AttributeLists {
  /** The lists follow the database from now on. */
  readonly initialize: (database: Database, tenantId: string) => void
  /**
   * Ends the subscription and empties every list, made-up entries included.
   */
  readonly cleanup: () => void
  readonly addTemporaryAttribute: (type: AttributeType, item: AttributeItem, scope?: string) => void
  readonly addTemporaryAttributes: (attributes: readonly TypedAttribute[], scope?: string) => void
}

type Scoped<Item> = Readonly<Record<string, readonly Item[]>>

/**
 * `set` merges, so writing this back resets the data and leaves the actions in place.
 */
const EMPTY: AttributeLists = {
  globalColors: [],
  globalSizes: [],
  scopedColorsByScope: {},
  scopedSizesByScope: {},
  tenantId: '',
}

const log = createLogger('AttributeStore')
/**
 * Kept outside the state because no screen draws it. There is one for the whole module, so a
 * second `initialize` has to end the first.
 */
let rows: Subscription | undefined

export const useAttributeStore = create<AttributeStore>()((set, get) => ({
  ...EMPTY,

  initialize(database, tenantId) {
    // Has to come first: the old subscription would go on writing rows of the former tenant, and
    // `withMadeUp` would carry that tenant's temporary entries over. It also blanks `tenantId`,
    // which is why the new one is set afterwards.
    get().cleanup()
    set({ tenantId })
    // Nothing arrives until both tables have been read once; after that a change in either of them
    // rebuilds both global lists.
    rows = combineLatest([
      observeAttributes(database, 'colors', tenantId),
      observeAttributes(database, 'sizes', tenantId),
    ]).subscribe({
      // The lists are taken from the state at this moment, so entries made up since the last
      // reading are carried along.
      next: ([colors, sizes]) =>
        set(({ globalColors, globalSizes }) => ({
          globalColors: withMadeUp(colors, globalColors),
          globalSizes: withMadeUp(sizes, globalSizes),
        })),
      // An error ends the subscription. The lists stay as last read until `initialize` is called
      // again.
      error: (error: unknown) => log.error('Colours and sizes could not be read', error),
    })
  },

  cleanup() {
    rows?.unsubscribe()
    set(EMPTY)
  },

  addTemporaryAttribute: (type, item, scope) =>
    get().addTemporaryAttributes([{ type, item }], scope),

  addTemporaryAttributes(attributes, scope = 'default') {
    // Only the three fields of a list entry are copied, whatever else the item carries.
    const itemsOf = (type: AttributeType) =>
      attributes
        .filter((attribute) => attribute.type === type)
        .map(({ item: { id, name, sortOrder = 0 } }) => ({ id, name, sortOrder }))
    const lists = get()
    const colors = [lists.globalColors, lists.scopedColorsByScope] as const
    const sizes = [lists.globalSizes, lists.scopedSizesByScope] as const
    const [globalColors, scopedColorsByScope] = addToScope(...colors, scope, itemsOf('color'))
    const [globalSizes, scopedSizesByScope] = addToScope(...sizes, scope, itemsOf('size'))
    set({ globalColors, scopedColorsByScope, globalSizes, scopedSizesByScope })
  },
}))

/** With a list for one new colour alone, the scope would lose all others. */
function addToScope<Item>(
  global: readonly Item[],
  scoped: Scoped<Item>,
  scope: string,
  added: readonly Item[],
): readonly [readonly Item[], Scoped<Item>] {
  const own = ownValue(scoped, scope)
  // The same lists go back, so adding only colours leaves the size lists with their identity.
  if (added.length === 0) return [global, scoped]
  // A scoped list is extended here but never begun: for 'sales' without a list of its own, the new
  // entries go to the end of the global one.
  return own
    ? [global, { ...scoped, [scope]: [...own, ...added] }]
    : [[...global, ...added], scoped]
}

function observeAttributes(
  database: Database,
  table: 'colors' | 'sizes',
  tenantId: string,
): Observable<readonly SkuCatalogSize[]> {
  const query = liveByTenant(database, table, tenantId, Q.sortBy('sort_order', Q.asc))
  return observeRows([query], ['name', 'sort_order']).pipe(
    map((found) => found.map(({ id, name, sortOrder }) => ({ id, name, sortOrder }))),
  )
}

/** A made-up one leaves when the same name has been stored. */
function withMadeUp<Item extends SkuCatalogColor>(
  stored: readonly Item[],
  before: readonly Item[],
): readonly Item[] {
  const names = new Set(stored.map(({ name }) => cleanAttributeName(name)))
  // The id is tested too, so a stored row that was deleted isn't kept as if it had been made up.
  const isMissing = ({ id, name }: Item) =>
    isTemporaryAttributeId(id) && !names.has(cleanAttributeName(name))
  // Stored ones come first in their order. With 均色 and 酒红 stored, and temporary 酒红 and 藏青 before,
  // the result is 均色, the stored 酒红, then the temporary 藏青.
  return [...stored, ...before.filter(isMissing)]
}

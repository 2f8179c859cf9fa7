/** The places of a shop's warehouse: a tree, of which every change is one batch. */

import {
  assertWarehouseLocationForPersistence,
  groupBy,
  ValidationError,
} from '@corvane/shared/records'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { dbWriter } from '../../../bookkeeping/dbWriter'
import { recordsOf, type WarehouseLocation } from '../../../database/models'
import { setFields } from '../../../database/recordClass'
import { buildRequiredUserSyncWriteOptions } from '../../../services/rights/writeOptions'
import type { LocationValues } from './locationForm'

interface LocationAuthor {
  readonly tenantId: string
  readonly shopId: string
  readonly userId: string
  readonly permissions: readonly string[]
}

interface TreeNode {
  readonly id: string
  readonly parentId: string | null
  readonly sortOrder: number
}

export interface PlacedLocation<Location> {
  readonly location: Location
  /** 0 at the top. */
  readonly depth: number
}

/** Oldest first. */
export function locationsOfShop(database: Database, tenantId: string, shopId: string) {
  return recordsOf(database, 'warehouse_locations').query(
    Q.where('tenant_id', tenantId),
    Q.where('shop_id', shopId),
    Q.where('is_deleted', false),
    Q.sortBy('created_at', Q.asc),
  )
}

/** Two devices may each have chosen a default place: the later choice holds. */
export function withOneDefault<
  Location extends { readonly isDefault: boolean; readonly lastModified: number },
>(locations: readonly Location[]): readonly Location[] {
  const [chosen] = locations
    .filter(({ isDefault }) => isDefault)
    .sort((one, other) => other.lastModified - one.lastModified)
  return locations.map((location) => ({ ...location, isDefault: location === chosen }))
}

/**
 * Each place followed by those inside it. One whose enclosing place is gone stands at the top, and so does one of
 * places that enclose each other, which two devices can bring about.
 */
export function orderAsTree<Location extends TreeNode>(
  locations: readonly Location[],
): readonly PlacedLocation<Location>[] {
  const ids = new Set(locations.map(({ id }) => id))
  const inOrder = [...locations].sort((one, other) => one.sortOrder - other.sortOrder)
  const inside = groupBy(inOrder, ({ parentId }) =>
    parentId && ids.has(parentId) ? parentId : TOP,
  )
  const placed = new Set<string>()
  const place = (location: Location, depth: number): readonly PlacedLocation<Location>[] => {
    if (placed.has(location.id)) return []
    placed.add(location.id)
    const children = inside.get(location.id) ?? []
    return [{ location, depth }, ...children.flatMap((child) => place(child, depth + 1))]
  }
  const fromTop = (inside.get(TOP) ?? []).flatMap((location) => place(location, 0))
  return [...fromTop, ...inOrder.flatMap((location) => place(location, 0))]
}

const TOP = ''

/** Where a place can be put: anywhere but in itself and what it holds. */
export function possibleParents<Location extends TreeNode>(
  locations: readonly Location[],
  id: string | undefined,
): readonly PlacedLocation<Location>[] {
  const tree = orderAsTree(locations)
  const own = tree.findIndex(({ location }) => location.id === id)
  if (own < 0) return tree
  const depth = tree[own]?.depth ?? 0
  const after = tree.findIndex((placed, index) => index > own && placed.depth <= depth)
  return [...tree.slice(0, own), ...(after < 0 ? [] : tree.slice(after))]
}

/** Without an id, a new place. A shop has one default place at most. */
export function saveLocation(
  database: Database,
  author: LocationAuthor,
  values: LocationValues,
  id?: string | undefined,
): Promise<void> {
  const { tenantId, shopId } = author
  const name = values.name.trim()
  const fields = { ...values, name, sortOrder: Number.parseInt(values.sortOrder, 10) || 0 }
  return writeLocations(database, author, (locations) => {
    assertWarehouseLocationForPersistence({ ...fields, shopId })
    // The next synchronisation would make one of two places with the same name.
    if (locations.some((location) => location.id !== id && location.name === name)) {
      throw new ValidationError(`已有库位「${name}」`)
    }
    const stored = locations.find((location) => location.id === id)
    if (id && !stored) throw new ValidationError('该库位已被删除')
    const write = (row: WarehouseLocation) => {
      setFields(row, fields, { tenantId, shopId, isDeleted: false })
    }
    const formerDefaults = locations.filter(
      (location) => fields.isDefault && location.isDefault && location !== stored,
    )
    return [
      stored?.prepareUpdate(write) ??
        recordsOf(database, 'warehouse_locations').prepareCreate(write),
      ...formerDefaults.map((location) =>
        location.prepareUpdate((row) => {
          row.isDefault = false
        }),
      ),
    ]
  })
}

export function deleteLocation(
  database: Database,
  author: LocationAuthor,
  id: string,
): Promise<void> {
  return writeLocations(database, author, (locations) => {
    if (locations.some(({ parentId }) => parentId === id)) {
      throw new ValidationError('该库位下还有其他库位，请先移走或删除')
    }
    return locations
      .filter((location) => location.id === id)
      .map((location) =>
        location.prepareUpdate((row) => {
          row.isDeleted = true
        }),
      )
  })
}

function writeLocations(
  database: Database,
  author: LocationAuthor,
  prepare: (locations: readonly WarehouseLocation[]) => readonly Model[],
): Promise<void> {
  return dbWriter(
    database,
    async () => ({
      ops: prepare(await locationsOfShop(database, author.tenantId, author.shopId).fetch()),
      result: undefined,
    }),
    buildRequiredUserSyncWriteOptions(author),
  )
}

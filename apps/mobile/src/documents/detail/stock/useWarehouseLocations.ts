/*
 * Reads the warehouse locations of the shop in session through a live read, limited to a fixed
 * list of fields, and passes the rows through `withOneDefault` before a screen gets them.
 */
import { useDatabase } from '../../../database/DatabaseProvider'
import type { WarehouseLocation } from '../../../database/models'
import { type FieldsOf, fetchFields } from '../../../database/queries/fields'
import { useLiveRead } from '../../../screenData/useLiveRead'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { locationsOfShop, withOneDefault } from './locations'

/**
 * `ShownLocation` is derived from this list, so a field added here is both read and typed; `as
 * const` keeps the literal names that this needs.
 */
const FIELDS = [
  'id',
  'name',
  'type',
  'parentId',
  'sortOrder',
  'isDefault',
  'lastModified',
  'status',
  'remark',
] as const

export type ShownLocation = FieldsOf<WarehouseLocation, (typeof FIELDS)[number]>

export function useWarehouseLocations() {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  return useLiveRead(
    async () =>
      withOneDefault(await fetchFields(locationsOfShop(database, tenantId, shopId), FIELDS)),
    ['warehouse_locations'],
    [tenantId, shopId],
  )
}

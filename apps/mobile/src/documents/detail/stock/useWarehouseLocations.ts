import { map } from 'rxjs'
import { useDatabase } from '../../../database/DatabaseProvider'
import { observeRows } from '../../../database/objectLayer/liveQueries'
import { useObservable } from '../../../queries/useObservable'
import { useSessionShop } from '../../data/useSessionShop'
import { locationsOfShop } from './locations'

const FIELDS = ['name', 'type', 'parent_id', 'sort_order', 'is_default', 'status', 'remark']

/** As copies: the object layer changes its records in place. Undefined until they are read. */
export function useWarehouseLocations() {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const { value, error } = useObservable(
    () =>
      observeRows([locationsOfShop(database, tenantId, shopId)], FIELDS).pipe(
        map((locations) =>
          locations.map(({ id, name, type, parentId, sortOrder, isDefault, status, remark }) => ({
            id,
            name,
            type,
            parentId,
            sortOrder,
            isDefault,
            status,
            remark,
          })),
        ),
      ),
    [database, tenantId, shopId],
    undefined,
  )
  return { locations: value, failed: error !== undefined }
}

export type ShownLocation = NonNullable<
  ReturnType<typeof useWarehouseLocations>['locations']
>[number]

import { type Database, Q } from '@nozbe/watermelondb'
import { map, type Observable } from 'rxjs'
import { observeRows } from '../../database/objectLayer/liveQueries'
import { liveByTenant } from '../../database/queries/liveRows'
import type { RecordOf } from '../../database/recordClass'

export type TenantShop = Readonly<
  Pick<RecordOf<'shops'>, 'id' | 'tenantId' | 'name' | 'phone' | 'address' | 'isDefault' | 'status'>
>

/** The shops of the business as this device has them: their names are there without a network too. */
export function observeTenantShops(
  database: Database,
  tenantId: string,
): Observable<readonly TenantShop[]> {
  const query = liveByTenant(database, 'shops', tenantId, Q.sortBy('created_at'))
  return observeRows([query]).pipe(map((rows) => rows.map(plainShop)))
}

/** Records change in place, and a list that compares them would see no difference. */
function plainShop({ id, tenantId, name, phone, address, isDefault, status }: RecordOf<'shops'>) {
  return { id, tenantId, name, phone, address, isDefault, status }
}

/** Shops that the server has just opened or renamed, put into the device's own records without waiting for a pull. */

import { type Database, Q } from '@nozbe/watermelondb'
import { dbWriter } from '../../bookkeeping/dbWriter'
import { recordsOf } from '../../database/models'
import { LOCAL_ONLY_SYNC_OPTIONS } from '../../services/rights/writeOptions'

interface NamedShop {
  readonly id: string
  readonly name: string
}

/** In the list at once: who looks for the new shop in vain opens it a second time. */
export function addShopHere(
  database: Database,
  { id, name, tenantId }: NamedShop & { readonly tenantId: string },
): Promise<void> {
  const shops = recordsOf(database, 'shops')
  const add = async () => {
    const isKnown = (await shops.query(Q.where('id', id)).fetchCount()) > 0
    const row = { id, tenant_id: tenantId, name, status: 'active', created_at: Date.now() }
    const shop = () => shops.prepareCreateFromDirtyRaw({ ...row, _status: 'synced' })
    return { ops: isKnown ? [] : [shop()], result: undefined }
  }
  return dbWriter(database, add, LOCAL_ONLY_SYNC_OPTIONS)
}

/** Not as an edit of this device: that would outlast the name which another one gives the shop later. */
export function renameShopHere(database: Database, { id, name }: NamedShop): Promise<void> {
  const rename = async () => {
    const shop = await recordsOf(database, 'shops').find(id)
    const renamed = shop.prepareUpdate(({ _raw }) => Object.assign(_raw, { name }))
    return { ops: [renamed], result: undefined }
  }
  return dbWriter(database, rename, LOCAL_ONLY_SYNC_OPTIONS)
}

/** The words that a shop describes its goods and customers with: added, renamed and taken away by hand. */

import {
  assertSystemSeedMasterDataMutable,
  cleanAttributeName,
  isSystemSeedMasterDataName,
} from '@corvane/shared/catalog'
import { ValidationError } from '@corvane/shared/records'
import type { SyncTableName } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { dbWriter } from '../../bookkeeping/dbWriter'
import { findOrCreateMasterData } from '../../bookkeeping/product/masterData'
import { recordsOf } from '../../database/models'
import { liveByTenant } from '../../database/queries/liveRows'
import { latestByTenant } from '../../database/queries/versionedRows'
import { setFields } from '../../database/recordClass'
import {
  countCustomersReferencingTagName,
  fetchCustomersReferencingTagName,
  normalizeCustomerTagName,
  prepareCustomerTagRenameCustomerUpdates,
  requireCanonicalCustomerTagName,
} from '../../queries/partners/customerTags'
import { assertOfflineWriteAllowed } from '../../services/offline/offlinePolicy'
import {
  assertCanWriteSyncTable,
  buildUserSyncWriteOptions,
  type SyncContext,
} from '../../services/rights/writeOptions'
import { MASTER_DATA_TABLE_BY_TYPE as TABLES } from '../../services/rights/writePermissions'

/**
 * Gives each kind of word its table and the function that brings a name into its comparable form.
 * The same function must be applied to typed and stored names, or duplicates that differ just in
 * form would slip through.
 */
const MASTER_DATA = {
  category: { table: TABLES.category, clean: (name: string) => name.trim() },
  color: { table: TABLES.color, clean: cleanAttributeName },
  size: { table: TABLES.size, clean: cleanAttributeName },
  customer_tag: { table: TABLES.customer_tag, clean: normalizeCustomerTagName },
} as const

const LABEL = '资料维护'

type MasterDataType = keyof typeof MASTER_DATA

export interface MasterDataItem {
  readonly id: string
  readonly name: string
}

/** What the system relies on stays as it is. */
export function isLocked(type: MasterDataType, name: string): boolean {
  return isSystemSeedMasterDataName(type, name)
}

/**
 * Returns a query and not its rows, so the caller chooses how to read it. Here renameMasterData
 * fetches it to look for duplicates.
 */
export function masterDataQuery(database: Database, type: MasterDataType, tenantId: string) {
  return liveByTenant(database, MASTER_DATA[type].table, tenantId, Q.sortBy('sort_order', Q.asc))
}

/** The name of the one that is there already, or the new one's. */
export async function addMasterData(
  database: Database,
  context: SyncContext,
  type: MasterDataType,
  typedName: string,
): Promise<{ readonly name: string; readonly isNew: boolean }> {
  const { table, clean } = MASTER_DATA[type]
  // The name is already cleaned and checked, so an empty one has thrown before the database is
  // touched. The clean function goes along for use on the names that are stored.
  const word = { table, name: requireName(type, typedName), clean, label: LABEL }
  const { name, isNew } = await findOrCreateMasterData(database, context, word)
  return { name, isNew }
}

/**
 * The checks run before the write: a valid name, a real change, a word that is not locked, no
 * duplicate, and then permission and offline policy. Each failed check throws, so nothing has been
 * written by then.
 */
export async function renameMasterData(
  database: Database,
  context: SyncContext,
  type: MasterDataType,
  { id, name: oldName }: MasterDataItem,
  typedName: string,
): Promise<void> {
  const { table, clean } = MASTER_DATA[type]
  const name = requireName(type, typedName)
  // Compared after cleaning, so typing "鞋 " for the category "鞋" ends here without a write.
  if (name === oldName) return
  assertSystemSeedMasterDataMutable(type, oldName, 'update')
  const items = await masterDataQuery(database, type, context.tenantId).fetch()
  // The word's own row is skipped by id. Otherwise a category stored as "鞋 " could not be
  // corrected to "鞋", as its own cleaned name would count as taken.
  const taken = items.find((item) => item.id !== id && clean(item.name) === name)
  if (taken) throw new ValidationError(`「${taken.name}」已存在，不可重复`)
  await assertMayWrite(context, table, 'update')
  await dbWriter(
    database,
    async () => {
      const item = await recordsOf(database, table).find(id)
      // Customers refer to a tag by its name, so they must be rewritten along with it. Products
      // and their variants refer to categories, colours and sizes by id, and need no change.
      const customers =
        type === 'customer_tag'
          ? await fetchCustomersReferencingTagName(database, context.tenantId, oldName)
          : []
      // Preparing an update does not write it yet. The prepared record has to be among the
      // returned ops to be stored.
      const renamed: Model = item.prepareUpdate((row) => {
        setFields(row, { name })
      })
      // The word and its customers go into one list, so that they are handed over for writing
      // together and no customer keeps the old tag name.
      const ops = [renamed, ...prepareCustomerTagRenameCustomerUpdates(customers, oldName, name)]
      return { ops, result: undefined }
    },
    buildUserSyncWriteOptions(context),
  )
}

/** Refused while something is described with it. */
export async function removeMasterData(
  database: Database,
  context: SyncContext,
  type: MasterDataType,
  { id, name }: MasterDataItem,
): Promise<void> {
  assertSystemSeedMasterDataMutable(type, name, 'delete')
  const { table } = MASTER_DATA[type]
  await assertMayWrite(context, table, 'delete')
  // Usage is looked up before the write, and the returned phrase becomes the start of the error
  // message, as in "3 款商品正在使用「红」，不能删除".
  const users = await describeUsers(database, context.tenantId, type, { id, name })
  if (users) throw new ValidationError(`${users}正在使用「${name}」，不能删除`)
  await dbWriter(
    database,
    async () => {
      const item = await recordsOf(database, table).find(id)
      const removed = item.prepareUpdate((row) => {
        // The row is marked as deleted and stays in the table, which makes the removal an update
        // that can be synchronised like other changes.
        setFields(row, { isDeleted: true })
      })
      return { ops: [removed], result: undefined }
    },
    buildUserSyncWriteOptions(context),
  )
}

/**
 * Returns a count with its unit for the message, or undefined if nothing uses the word. Where to
 * look depends on the type: tags by name among customers, categories by id among products, colours
 * and sizes by id among SKUs.
 */
async function describeUsers(
  database: Database,
  tenantId: string,
  type: MasterDataType,
  { id, name }: MasterDataItem,
): Promise<string | undefined> {
  if (type === 'customer_tag') {
    const customers = await countCustomersReferencingTagName(database, tenantId, name)
    return customers > 0 ? `${customers} 位客户` : undefined
  }
  if (type === 'category') {
    const ofCategory = Q.where('category_id', id)
    const products = await latestByTenant(database, 'products', tenantId, ofCategory).fetchCount()
    return products > 0 ? `${products} 款商品` : undefined
  }
  // The column name is built from the type, color_id or size_id. Tags and categories have returned
  // above, so a new type added to the table would arrive here and need a matching column.
  const isSuch = Q.where(`${type}_id`, id)
  const skus = await latestByTenant(database, 'product_skus', tenantId, isSuch).fetch()
  // SKUs are counted by product: one product in red in sizes S, M and L has three matching SKUs
  // but counts as one.
  const products = new Set(skus.map(({ productBusinessId }) => productBusinessId)).size
  return products > 0 ? `${products} 款商品` : undefined
}

/**
 * Checks the user's permission for the table first, then whether the operation is allowed offline,
 * under a key such as masterdata.update.
 */
async function assertMayWrite(
  { permissions }: SyncContext,
  table: SyncTableName,
  operation: 'update' | 'delete',
): Promise<void> {
  assertCanWriteSyncTable(permissions, { table, operation, record: {}, label: LABEL })
  await assertOfflineWriteAllowed(`masterdata.${operation}`)
}

/**
 * Customer tags have their own rule and leave early. For the other types a name is refused if
 * nothing remains after cleaning, as with a category of spaces.
 */
function requireName(type: MasterDataType, typedName: string): string {
  if (type === 'customer_tag') return requireCanonicalCustomerTagName(typedName)
  const name = MASTER_DATA[type].clean(typedName)
  if (name === '') throw new ValidationError('请填写名称')
  return name
}

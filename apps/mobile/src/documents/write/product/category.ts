/*
 * Turns a typed name into the id of a product category. The name is trimmed and validated, then
 * compared with the tenant's live categories, and only a name that none of them has goes on to the
 * checks for rights and offline work and to the writer.
 */
import { assertCategoryForPersistence } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../../database/models'
import { dbWriter } from '../dbWriter'
import { assertOfflineWriteAllowed } from '../offlinePolicy'
import { assertCanWriteSyncTable, buildUserSyncWriteOptions } from '../writeOptions'
import type { ProductCommandContext } from './commandContext'

/** Gives back its id; the id of the category that has the name already, if there is one. */
export async function createProductCategory(
  database: Database,
  context: ProductCommandContext,
  typedName: string,
): Promise<string> {
  const { tenantId, permissions } = context
  const name = typedName.trim()
  assertCategoryForPersistence({ name })
  const categories = recordsOf(database, 'product_categories')
  const ofTenant = [Q.where('tenant_id', tenantId), Q.where('is_deleted', false)]
  const live = await categories.query(...ofTenant).fetch()
  // Compares exactly, so names that differ in case are two categories.
  const existing = live.find((category) => category.name === name)
  // Returning before the checks lets a user without the right to create still use a category that
  // exists.
  if (existing) return existing.id
  const write = { table: 'product_categories', operation: 'create', record: {} } as const
  assertCanWriteSyncTable(permissions, { ...write, label: '新建分类' })
  await assertOfflineWriteAllowed('masterdata.create')
  return dbWriter(
    database,
    () => {
      const created = categories.prepareCreate((row) => {
        // A new category goes to the end: after 3 live ones it gets 4.
        Object.assign(row, { tenantId, name, sortOrder: live.length + 1, isDeleted: false })
      })
      return { ops: [created], result: created.id }
    },
    buildUserSyncWriteOptions(context),
  )
}

/** The few records that the server gives every business, and that every product refers to. */

import { UNCATEGORIZED_CATEGORY_NAME } from '@corvane/shared/catalog'
import { type Database, Q } from '@nozbe/watermelondb'
import { DEFAULT_COLOR, DEFAULT_SIZE } from '../lineSnapshots'

export const SEED_MASTER_DATA_NOT_READY_MESSAGE = '基础资料尚未同步完成，请稍后重试或手动同步'

/** Ids of rows. */
export interface SeedMasterData {
  readonly uncategorizedCategoryId: string
  readonly defaultColorId: string
  readonly defaultSizeId: string
}

/** Fails on a device that hasn't yet received them. */
export async function ensureSeedMasterDataReady(
  database: Database,
  tenantId: string,
): Promise<SeedMasterData> {
  const findId = async (table: 'product_categories' | 'colors' | 'sizes', name: string) => {
    const [record] = await database
      .get(table)
      .query(
        Q.where('tenant_id', tenantId),
        Q.where('name', name),
        Q.where('is_deleted', false),
        Q.take(1),
      )
      .fetch()
    return record?.id
  }
  const [uncategorizedCategoryId, defaultColorId, defaultSizeId] = await Promise.all([
    findId('product_categories', UNCATEGORIZED_CATEGORY_NAME),
    findId('colors', DEFAULT_COLOR),
    findId('sizes', DEFAULT_SIZE),
  ])
  if (uncategorizedCategoryId && defaultColorId && defaultSizeId) {
    return { uncategorizedCategoryId, defaultColorId, defaultSizeId }
  }
  throw new Error(SEED_MASTER_DATA_NOT_READY_MESSAGE)
}

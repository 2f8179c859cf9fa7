import { ValidationError } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { recordsOf } from '../database/models'
import { findOptionalById } from '../database/queries/versionedRows'

interface InShop {
  readonly shopId: string
  readonly billNo: string
}

/** Whoever settles or voids a document works in its shop at the time: the server takes it from nobody else. */
export async function assertInShop(
  database: Database,
  { shopId, billNo }: InShop,
  presentShopId: string,
): Promise<void> {
  if (shopId === presentShopId) return
  const shop = await findOptionalById(recordsOf(database, 'shops'), shopId)
  const name = shop ? `门店「${shop.name}」` : '其他门店'
  throw new ValidationError(`单据 ${billNo} 属于${name}，请先切换到该门店再操作`)
}

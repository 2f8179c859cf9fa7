import { formatScreenQty } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import type { CartItem } from '../../../cart/line'
import { readStock } from '../../../cart/stock/skuBatch'
import {
  findShortages,
  joinLinesOfOneStock,
  projectCartItemInventory,
} from '../../../cart/stock/stockFigures'
import type { ShopOfTenant } from '../../../queries/stock/productBalances'
import { readReturnableOfSale } from '../../../screenData/details/returnsOfSale'

/** One text for each line or cell of which more comes back than is left of the sale. */
export async function findOverReturns(
  database: Database,
  { tenantId, shopId }: ShopOfTenant,
  billNo: string,
  lines: readonly CartItem[],
): Promise<readonly string[]> {
  const [returnable, products] = await Promise.all([
    readReturnableOfSale(database, { tenantId, billNo }),
    readStock(database, { tenantId, shopId }, lines),
  ])
  return joinLinesOfOneStock(lines).flatMap((line) => {
    const skus = products.get(line.productBusinessId)?.skus ?? []
    // Goods of other sales may come back on the same document.
    if (!skus.some(({ businessId }) => returnable.has(businessId))) return []
    const left = new Map(skus.map(({ businessId: id }) => [id, returnable.get(id) ?? 0]))
    const shown = projectCartItemInventory(line, { skus, inventoryMap: left })
    return findShortages(shown).map(
      ({ name, inventory }) => `${name} 原单还可退${formatScreenQty(inventory)}件`,
    )
  })
}

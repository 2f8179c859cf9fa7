import { filledCells, formatScreenQty, isMatrixSkuState } from '@corvane/shared/catalog'
import { type GoodsLine, indexGoods, nameOfGoods } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { CartItem } from '../../../cart/line'
import { findSkuOfCell } from '../../../cart/pricing/skuLookup'
import { readStock } from '../../../cart/stock/skuBatch'
import type { ShopOfTenant } from '../../../queries/stock/productBalances'
import { readLinesOfSale } from '../../write/exchangesOfSale'

/** One text for each line or cell of which more comes back than is left of the sale. */
export async function findOverReturns(
  database: Database,
  { tenantId, shopId }: ShopOfTenant,
  billNo: string,
  lines: readonly CartItem[],
): Promise<readonly string[]> {
  const [ofSale, products] = await Promise.all([
    readLinesOfSale(database, { tenantId, billNo }),
    readStock(database, { tenantId, shopId }, lines),
  ])
  const sold = new Set(ofSale.map(({ line }) => line.skuBusinessId))
  const find = indexGoods(ofSale)
  const returned = lines.flatMap((line) => {
    const skus = products.get(line.productBusinessId)?.skus ?? []
    // Goods of other sales may come back on the same document.
    return skus.some(({ businessId }) => sold.has(businessId)) ? goodsOf(line, skus) : []
  })
  // A worn piece has a line of its own, at another price.
  return [...groupBy(returned, nameOfGoods).values()].flatMap((same) => {
    const [goods] = same
    const left = safeAdd(...find(goods).same.map((line) => Math.max(0, line.left)))
    const isTooMuch = safeAdd(...same.map(({ quantity }) => quantity)) > left
    return isTooMuch ? [`${goods.label} 原单还可退${formatScreenQty(left)}件`] : []
  })
}

type StockedSku = Parameters<typeof findSkuOfCell>[0][number] & { readonly businessId: string }

function goodsOf(
  { productCode, skuBusinessId, skuState, specMode, quantity }: CartItem,
  skus: readonly StockedSku[],
): readonly (GoodsLine & { readonly label: string })[] {
  if (!isMatrixSkuState(skuState)) {
    return [{ label: productCode, productCode, skuBusinessId, quantity }]
  }
  return filledCells(skuState).map((cell) => {
    const { colorName, sizeName } = cell
    return {
      label: `${productCode} [${[colorName, sizeName].filter(Boolean).join(' ')}]`,
      productCode,
      skuBusinessId: specMode === 'single' ? skuBusinessId : findSkuOfCell(skus, cell)?.businessId,
      colorName,
      sizeName,
      quantity: cell.quantity,
    }
  })
}

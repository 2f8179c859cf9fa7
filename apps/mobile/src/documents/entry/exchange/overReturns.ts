/*
 * Compares goods that come back with the lines of the sale they are said to come from, and words a
 * text for each excess. Lines are first narrowed to products of that sale and broken up into
 * goods, one for each filled cell. Quantities are then judged over all lines together, prices line
 * by line. It only reads and reports; whether to go on is left to the caller.
 */
import { filledCells, formatScreenQty, isMatrixSkuState } from '@corvane/shared/catalog'
import { type GoodsLine, indexGoods, nameOfGoods } from '@corvane/shared/ledger'
import { formatCurrencyCompact, lineAmount, safeAdd, safeSubtract } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { readLinesOfSale } from '../../../bookkeeping/exchangesOfSale'
import { describeSku } from '../../../cart/describeSku'
import type { CartItem } from '../../../cart/line'
import { calculateSceneCartLineAmount } from '../../../cart/pricing/amounts'
import { findSkuOfCell } from '../../../cart/pricing/skuLookup'
import { readStock } from '../../../cart/stock/skuBatch'
import type { ShopOfTenant } from '../../../queries/stock/productBalances'

interface OverReturns {
  /** One text for each line or cell of which more comes back than is left of the sale. */
  readonly pieces: readonly string[]
  /** One for each line that is credited with more than was paid for it. */
  readonly prices: readonly string[]
}

export async function findOverReturns(
  database: Database,
  { tenantId, shopId }: ShopOfTenant,
  billNo: string,
  lines: readonly CartItem[],
): Promise<OverReturns> {
  // Neither read needs the other, so they run side by side.
  const [ofSale, products] = await Promise.all([
    readLinesOfSale(database, { tenantId, billNo }),
    readStock(database, { tenantId, shopId }, lines),
  ])
  const sold = new Set(ofSale.map(({ line }) => line.skuBusinessId))
  const find = indexGoods(ofSale)
  const returned = lines.flatMap((line) => {
    // One sold SKU is enough for the whole line to count, so a colour the sale did not have is
    // checked too. A product that readStock does not return has no SKUs here, and its line is
    // passed over.
    const skus = products.get(line.productBusinessId)?.skus ?? []
    // Goods of other sales may come back on the same document.
    const isOfSale = skus.some(({ businessId }) => sold.has(businessId))
    return isOfSale ? [{ line, goods: goodsOf(line, skus) }] : []
  })
  const allGoods = returned.flatMap(({ goods }) => goods)
  // A worn piece has a line of its own, at another price.
  const pieces = [...groupBy(allGoods, nameOfGoods).values()].flatMap((same) => {
    // All goods of a group share one name, so the first can stand for them in the lookup and in
    // the text.
    const [goods] = same
    // A sale line with less than nothing left counts as 0, so that it takes nothing from another:
    // -1 and 2 leave 2, not 1.
    const left = safeAdd(...find(goods).same.map((line) => Math.max(0, line.left)))
    const isTooMuch = safeAdd(...same.map(({ quantity }) => quantity)) > left
    return isTooMuch ? [`${goods.label} 原单还可退${formatScreenQty(left)}件`] : []
  })
  const prices = returned.flatMap(({ line, goods }) => {
    const paid = goods.map((each) => {
      // If the same goods were sold at several prices, the highest is taken, which gives the
      // customer the benefit. The added 0 keeps the maximum finite when no line of the sale
      // matches.
      const prices = find(each).same.map((sale) => sale.line.unitPrice)
      return lineAmount(Math.max(0, ...prices), each.quantity)
    })
    const [amount, worth] = [calculateSceneCartLineAmount(line), safeAdd(...paid)]
    // Of a discount some pieces bear a cent more than others.
    const isTooDear = worth > 0 && safeSubtract(amount, worth) > line.quantity * A_CENT
    const [back, then] = [amount, worth].map((yuan) => formatCurrencyCompact(yuan))
    return isTooDear ? [`${line.productCode} 退 ${back}，原单只收了 ${then}`] : []
  })
  return { pieces, prices }
}

const A_CENT = 0.01

/**
 * Taken from the parameter of findSkuOfCell, so that it follows what the lookup needs; businessId
 * is what the sale is compared by.
 */
type StockedSku = Parameters<typeof findSkuOfCell>[0][number] & { readonly businessId: string }

/**
 * A line without a matrix becomes one entry labelled with the product code alone; a matrix line
 * becomes one for each filled cell, labelled with colour and size.
 */
function goodsOf(
  { productCode, skuBusinessId, skuState, specMode, quantity }: CartItem,
  skus: readonly StockedSku[],
): readonly (GoodsLine & { readonly label: string })[] {
  if (!isMatrixSkuState(skuState)) {
    return [{ label: productCode, productCode, skuBusinessId, quantity }]
  }
  // In single mode the line's own SKU holds for the cell. Otherwise it is looked up by the cell,
  // and stays undefined if the product has no such SKU.
  return filledCells(skuState).map((cell) => {
    const { colorName, sizeName } = cell
    return {
      label: describeSku({ productCode, colorName, sizeName }),
      productCode,
      skuBusinessId: specMode === 'single' ? skuBusinessId : findSkuOfCell(skus, cell)?.businessId,
      colorName,
      sizeName,
      quantity: cell.quantity,
    }
  })
}

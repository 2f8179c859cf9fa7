/**
 * Many goods may share one SKU: all that are sold by their hang tag, and the colours of a plain product that only its
 * lines tell apart. So the goods of a line are its SKU with what the line calls them and costs.
 */

import { isSystemSeedColorName, isSystemSeedSizeName } from '../../catalog/codes/seedData'
import { safeSubtract } from '../../money/cents'
import { groupBy } from '../../records/groupBy'

type Text = string | null | undefined

export interface Goods {
  readonly skuBusinessId?: Text
  readonly productCode?: Text
  readonly colorName?: Text
  readonly sizeName?: Text
  /** What was paid for a piece, or paid back. */
  readonly unitPrice?: number | null | undefined
}

export interface GoodsLine extends Goods {
  readonly quantity: number
}

/** A line of a sale, and what has come back of it. */
export interface LineOfSale<Sold extends Goods = Goods, Returned = unknown> {
  readonly line: Sold
  /** The pieces that can still come back; below 0 where more came than was sold. */
  readonly left: number
  readonly returned: readonly { readonly goods: Returned; readonly quantity: number }[]
}

/** Goods that the sale doesn't have are left out: those of other sales may come back on the same document. */
export function matchReturns<Sold extends GoodsLine, Returned extends GoodsLine>(
  sold: readonly Sold[],
  returned: readonly Returned[],
): readonly LineOfSale<Sold, Returned>[] {
  const lines = sold.map((line) => {
    const parts: { goods: Returned; quantity: number }[] = []
    return { line, left: line.quantity, returned: parts }
  })
  const find = indexGoods(lines)
  const found = returned.map((goods) => ({ goods, ...find(goods) }))
  // What may be any of the goods takes what is left by those that are called by their name.
  for (const { goods, same } of [
    ...found.filter(({ isNamed }) => isNamed),
    ...found.filter(({ isNamed }) => !isNamed),
  ]) {
    let rest = goods.quantity
    while (rest > 0) {
      const line = pickLine(same, goods)
      if (!line) break
      const quantity = line.left > 0 ? Math.min(rest, line.left) : rest
      line.left = safeSubtract(line.left, quantity)
      line.returned.push({ goods, quantity })
      rest = safeSubtract(rest, quantity)
    }
  }
  return lines
}

/**
 * Finds the lines on which a sale has these goods. Goods that no line calls so have been renamed since, or came back
 * when returns kept no names: they may be any of their SKU.
 */
export function indexGoods<Line extends LineOfSale>(
  lines: readonly Line[],
): (goods: Goods) => { readonly isNamed: boolean; readonly same: readonly Line[] } {
  const byName = groupBy(lines, ({ line }) => nameOfGoods(line))
  const bySku = groupBy(lines, ({ line }) => line.skuBusinessId || undefined)
  return (goods) => {
    const named = byName.get(nameOfGoods(goods))
    const { skuBusinessId } = goods
    return {
      isNamed: named !== undefined,
      same: named ?? (skuBusinessId ? bySku.get(skuBusinessId) : undefined) ?? [],
    }
  }
}

/** Of lines with the same goods the one from which these came: it has pieces left, and the nearest price. */
export function pickLine<Line extends LineOfSale>(
  same: readonly Line[],
  { unitPrice }: Goods,
): Line | undefined {
  const distance = ({ line }: Line) => Math.abs((line.unitPrice ?? 0) - (unitPrice ?? 0))
  return same.reduce<Line | undefined>((best, line) => {
    if (!best) return line
    if (line.left > 0 !== best.left > 0) return line.left > 0 ? line : best
    return distance(line) < distance(best) ? line : best
  }, undefined)
}

/** Goods without a colour have none under several names. */
export function nameOfGoods({ skuBusinessId, productCode, colorName, sizeName }: Goods): string {
  return JSON.stringify([
    skuBusinessId,
    productCode,
    isSystemSeedColorName(colorName) ? '' : (colorName ?? ''),
    isSystemSeedSizeName(sizeName) ? '' : (sizeName ?? ''),
  ])
}

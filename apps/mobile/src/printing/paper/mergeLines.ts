import {
  type PackFields,
  packQuantityFromBase,
  readPackDisplayRatio,
} from '@corvane/shared/catalog'
import { safeAdd } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'

export interface SalesPrintLine extends PackFields {
  readonly productBusinessId?: string | undefined
  readonly code: string
  /** Pieces, and yuan a piece. */
  readonly quantity: number
  readonly unitPrice: number
  readonly amount: number
  readonly colorSize?: string | undefined
  /** The customer had bought the product before. */
  readonly isRepurchase: boolean
  readonly barcode?: string | undefined
}

/** One row for all colours and sizes of a product at one price: "红 M/3, 红 L/2". */
export function mergeSalesOrderItemsBySpec(
  items: readonly SalesPrintLine[],
): readonly SalesPrintLine[] {
  const groups = groupBy(items, (item) =>
    JSON.stringify([
      item.productBusinessId,
      item.code,
      item.unitPrice,
      item.isPackPrice,
      item.packRatio,
      item.packUnitName,
      item.isRepurchase,
      item.barcode?.trim(),
    ]),
  )
  return [...groups.values()].flatMap((group) => merge(group))
}

function merge(group: readonly SalesPrintLine[]): readonly SalesPrintLine[] {
  const [first] = group
  if (!first || group.length === 1) return group
  const quantity = safeAdd(...group.map((line) => line.quantity))
  const textOf = specQuantityText(first, quantity, group)
  const hasSpec = group.some(({ colorSize }) => colorSize?.trim())
  return [
    {
      ...first,
      quantity,
      amount: safeAdd(...group.map(({ amount }) => amount)),
      colorSize: hasSpec ? group.map(textOf).join(', ') : undefined,
    },
  ]
}

/** In packs only if every colour and size makes whole ones; else pieces, named so where the total is in packs. */
function specQuantityText(
  pack: PackFields,
  total: number,
  group: readonly SalesPrintLine[],
): (line: SalesPrintLine) => string {
  const ratio = readPackDisplayRatio(pack)
  const isTotalPacked = packQuantityFromBase(total, ratio) !== undefined
  const isPacked = isTotalPacked && group.every((line) => packsOf(line, ratio) !== undefined)
  const unit = isTotalPacked && !isPacked ? '个' : ''
  return (line) => {
    const quantity = (isPacked && packsOf(line, ratio)) || line.quantity
    return [line.colorSize?.trim(), quantity + unit].filter(Boolean).join('/')
  }
}

function packsOf({ quantity }: SalesPrintLine, ratio: number | undefined): number | undefined {
  return packQuantityFromBase(quantity, ratio)
}

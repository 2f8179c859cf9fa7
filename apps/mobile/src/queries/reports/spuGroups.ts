/** Ranks SKUs, and products made of them. Equal ones stand by their code, so that a ranking never jumps. */

import { safeAdd } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'

export type SalesMetric = 'quantity' | 'amount' | 'profit'

export interface SkuSales {
  readonly skuBusinessId: string
  readonly productBusinessId: string
  readonly productCode: string
  readonly categoryName?: string | undefined
  readonly inventory?: number | undefined
  readonly quantity: number
  readonly outQuantity?: number | undefined
  readonly returnQuantity?: number | undefined
  readonly salesAmount: number
  readonly profit: number
  readonly documentKeys?: ReadonlySet<string> | undefined
}

/**
 * The sums over the SKUs of one product, with the SKUs themselves kept for a closer look.
 */
export interface SpuSales<Sku extends SkuSales> {
  /** Of a SKU without a product its own id. */
  readonly productBusinessId: string
  readonly productCode: string
  readonly categoryName: string | undefined
  readonly inventory: number
  readonly quantity: number
  readonly outQuantity: number
  readonly returnQuantity: number
  readonly salesAmount: number
  readonly profit: number
  readonly skuCount: number
  readonly skus: readonly Sku[]
  /** Of the documents on which it stands. */
  readonly partnerDocumentKeys?: ReadonlySet<string>
}

/**
 * The least that a row needs to be ranked. SKUs and whole products both fit, as only the SKU id is
 * optional.
 */
interface Ranked {
  readonly productCode: string
  readonly productBusinessId: string
  readonly skuBusinessId?: string
  readonly quantity: number
  readonly salesAmount: number
  readonly profit: number
}

export function rankSales<Row extends Ranked>(
  rows: readonly Row[],
  metric: SalesMetric = 'quantity',
): readonly Row[] {
  const figure = METRICS[metric] ?? METRICS.quantity
  // Sorts a copy, because sort works in place and the rows belong to the caller. Higher figures
  // come first. A row without a product is told apart by its SKU id.
  return [...rows].sort((a, b) =>
    compareStableProductCodeId(
      figure(b) - figure(a),
      a.productCode,
      b.productCode,
      a.productBusinessId || (a.skuBusinessId ?? ''),
      b.productBusinessId || (b.skuBusinessId ?? ''),
    ),
  )
}

export function compareStableProductCodeId(
  difference: number,
  codeA: string,
  codeB: string,
  idA: string,
  idB: string,
): number {
  // Each step counts only when the one before gives 0: at 2.3 pieces each, "code b1" goes before
  // "code z", and the ids matter only under equal codes.
  return difference || codeA.localeCompare(codeB) || idA.localeCompare(idB)
}

export function groupBySpuSalesItemsWithPartnerDocs<Sku extends SkuSales>(
  rows: readonly Sku[],
  metric?: SalesMetric,
): readonly SpuSales<Sku>[] {
  // SKUs without a product would all share the empty id and melt into one false product, so each
  // is grouped under its own id.
  const products = groupBy(rows, (row) => row.productBusinessId || row.skuBusinessId)
  return rankSales(
    [...products].map(([id, skus]) => toSpu(id, skus)),
    metric,
  )
}

/** Without the documents, which only a partner's own report asks for. */
export function groupBySpuSalesItems<Sku extends SkuSales>(
  rows: readonly Sku[],
  metric?: SalesMetric,
): readonly SpuSales<Omit<Sku, 'documentKeys'>>[] {
  // Ranking is done before the documents are dropped, so both versions give the same order. The
  // keys are taken off the group and off each of its SKUs.
  return groupBySpuSalesItemsWithPartnerDocs(rows, metric).map(
    ({ partnerDocumentKeys: _, ...spu }) => ({
      ...spu,
      skus: spu.skus.map(stripSkuRowDocumentKeys),
    }),
  )
}

export function stripSkuRowDocumentKeys<Sku extends SkuSales>(row: Sku): Omit<Sku, 'documentKeys'> {
  // A row that has no such key is returned itself, not as a copy.
  if (!('documentKeys' in row)) return row
  const { documentKeys: _, ...rest } = row
  return rest
}

/**
 * Must name the same figures as the SQL does, or the rows cut there would not be the best ones
 * here.
 */
const METRICS: Readonly<Record<SalesMetric, (row: Ranked) => number>> = {
  quantity: (row) => row.quantity,
  amount: (row) => row.salesAmount,
  profit: (row) => row.profit,
}

function toSpu<Sku extends SkuSales>(
  productBusinessId: string,
  skus: readonly Sku[],
): SpuSales<Sku> {
  // A figure that a SKU lacks counts as 0. Adding through safeAdd keeps 2.1 + 0.2 at 2.3, without
  // which level products would no longer compare as equal.
  const total = (figure: (sku: Sku) => number | undefined) =>
    safeAdd(...skus.map((sku) => figure(sku) ?? 0))
  // A bill with two SKUs of the product is listed twice here and once in the set below.
  const documentKeys = skus.flatMap((sku) => [...(sku.documentKeys ?? [])])
  // Code and category come from the first SKU in the order given, so "b1" before "b2" yields "code
  // b1". With no documents at all the key is left out, not set to an empty set.
  return {
    productBusinessId,
    productCode: skus[0]?.productCode ?? '',
    categoryName: skus[0]?.categoryName,
    inventory: total((sku) => sku.inventory),
    quantity: total((sku) => sku.quantity),
    outQuantity: total((sku) => sku.outQuantity),
    returnQuantity: total((sku) => sku.returnQuantity),
    salesAmount: total((sku) => sku.salesAmount),
    profit: total((sku) => sku.profit),
    skuCount: skus.length,
    skus,
    ...(documentKeys.length > 0 && { partnerDocumentKeys: new Set(documentKeys) }),
  }
}

/**
 * A product kept as one SKU may still be sold in colours and sizes that only its document lines
 * name. Each of them is a virtual SKU: the real one plus the names on the line.
 */

import { CODE_SEPARATOR, cleanAttributeName } from '../../catalog/codes/codes'
import type { PackFields } from '../../catalog/packs/pack'
import { safeAdd } from '../../money/cents'
import { type RowNumber, toDebtSnapshotNumber } from '../rowValues'

type Text = string | null | undefined

export interface VirtualSkuIdentity {
  readonly skuBusinessId: string
  readonly specMode?: Text
  readonly colorName?: Text
  readonly sizeName?: Text
}

export interface VirtualSkuLine extends PackFields {
  readonly id: string
  readonly skuBusinessId: string
  readonly productCode?: Text
  readonly sku?: Text
  readonly colorName?: Text
  readonly sizeName?: Text
  readonly quantity?: RowNumber
  readonly unitPrice?: RowNumber
}

export interface VirtualSkuLineAggregate {
  readonly virtualSkuKey: string
  readonly ids: readonly string[]
  readonly id: string
  readonly skuBusinessId: string
  readonly productCode: string
  readonly sku: string
  readonly colorName: string | null
  readonly sizeName: string | null
  readonly quantity: number
  readonly amount: number
  readonly unitPrice: number
  readonly isPackPrice: boolean
  readonly packRatio: number | null
  readonly packUnitName: string | null
}

export function buildVirtualSkuKey(identity: VirtualSkuIdentity): string {
  const { skuBusinessId, specMode, colorName, sizeName } = identity
  if (specMode !== 'single') return skuBusinessId
  return [
    skuBusinessId,
    ...[colorName, sizeName].map((name) => cleanAttributeName(name ?? '')),
  ].join(CODE_SEPARATOR)
}

/** Lines with the same goods written on them become one, whatever the product is kept as. */
export function aggregateDocumentLinesByVirtualSku<Line extends VirtualSkuLine>(
  lines: readonly Line[],
  amountOf: (line: Line) => RowNumber,
): readonly VirtualSkuLineAggregate[] {
  const aggregates = new Map<string, VirtualSkuLineAggregate>()
  for (const line of lines) {
    const next = aggregateOfLine(line, toDebtSnapshotNumber(amountOf(line)))
    const known = aggregates.get(next.virtualSkuKey)
    aggregates.set(next.virtualSkuKey, known ? mergeAggregates(known, next) : next)
  }
  return [...aggregates.values()]
}

export function countDistinctRealSkus(lines: readonly { readonly skuBusinessId?: Text }[]): number {
  return new Set(lines.map((line) => line.skuBusinessId).filter(Boolean)).size
}

export function mergeVirtualSkusByRealSku(
  aggregates: readonly { readonly skuBusinessId?: Text; readonly quantity: number }[],
): Readonly<Record<string, number>> {
  const quantities = new Map<string, number>()
  for (const { skuBusinessId, quantity } of aggregates) {
    if (!skuBusinessId) continue
    quantities.set(skuBusinessId, (quantities.get(skuBusinessId) ?? 0) + quantity)
  }
  return Object.fromEntries(quantities)
}

export interface VirtualSkuReportAggregate {
  readonly skuBusinessId: string
  readonly virtualSkuKey: string
  productBusinessId: string
  productCode: string
  sku: string
  colorName: string | null
  sizeName: string | null
  quantity: number
  salesAmount: number
  costAmount: number
}

export interface VirtualSkuReportRow extends VirtualSkuIdentity {
  readonly productBusinessId: string
  readonly productCode?: Text
  readonly sku?: Text
  readonly quantity?: number | null | undefined
  readonly salesAmount?: number | null | undefined
  readonly costAmount?: number | null | undefined
}

/** Adds a row to the caller's map. Reports add tens of thousands, so the aggregate is changed in place. */
export function upsertVirtualSkuAggregate<Aggregate extends VirtualSkuReportAggregate>(
  aggregates: Map<string, Aggregate>,
  row: VirtualSkuReportRow,
  createAggregate: (initial: VirtualSkuReportAggregate) => Aggregate,
): Aggregate {
  const virtualSkuKey = buildVirtualSkuKey(row)
  const aggregate = aggregates.get(virtualSkuKey) ?? createAggregate(emptyAggregate(row))
  aggregates.set(virtualSkuKey, aggregate)
  aggregate.productBusinessId ||= row.productBusinessId
  aggregate.productCode ||= row.productCode ?? ''
  aggregate.sku ||= row.sku ?? ''
  aggregate.colorName ??= row.colorName ?? null
  aggregate.sizeName ??= row.sizeName ?? null
  aggregate.quantity += row.quantity || 0
  aggregate.salesAmount = safeAdd(aggregate.salesAmount, row.salesAmount || 0)
  aggregate.costAmount = safeAdd(aggregate.costAmount, row.costAmount || 0)
  return aggregate
}

function aggregateOfLine(line: VirtualSkuLine, amount: number): VirtualSkuLineAggregate {
  // Field by field: a copied database record would lose its fields, which are getters.
  const { id, skuBusinessId, colorName, sizeName } = line
  return {
    virtualSkuKey: buildVirtualSkuKey({ skuBusinessId, colorName, sizeName, specMode: 'single' }),
    ids: [id],
    id,
    skuBusinessId,
    productCode: line.productCode ?? '',
    sku: line.sku ?? '',
    colorName: colorName ?? null,
    sizeName: sizeName ?? null,
    quantity: toDebtSnapshotNumber(line.quantity),
    amount,
    unitPrice: toDebtSnapshotNumber(line.unitPrice),
    isPackPrice: line.isPackPrice ?? false,
    packRatio: line.packRatio ?? null,
    packUnitName: line.packUnitName ?? null,
  }
}

function mergeAggregates(
  known: VirtualSkuLineAggregate,
  next: VirtualSkuLineAggregate,
): VirtualSkuLineAggregate {
  const quantity = known.quantity + next.quantity
  const amount = safeAdd(known.amount, next.amount)
  const averages = !known.isPackPrice && quantity > 0
  return {
    ...known,
    ids: [...known.ids, ...next.ids],
    productCode: known.productCode || next.productCode,
    sku: known.sku || next.sku,
    colorName: known.colorName || next.colorName,
    sizeName: known.sizeName || next.sizeName,
    quantity,
    amount,
    unitPrice: averages ? amount / quantity : known.unitPrice,
  }
}

function emptyAggregate(row: VirtualSkuReportRow): VirtualSkuReportAggregate {
  return {
    skuBusinessId: row.skuBusinessId,
    virtualSkuKey: buildVirtualSkuKey(row),
    productBusinessId: row.productBusinessId,
    productCode: row.productCode ?? '',
    sku: row.sku ?? '',
    colorName: row.colorName ?? null,
    sizeName: row.sizeName ?? null,
    quantity: 0,
    salesAmount: 0,
    costAmount: 0,
  }
}

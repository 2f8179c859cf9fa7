/** What was sold of each SKU: the shares of the reports, so the ranking adds up to the overview. */

import { safeAdd } from '../../money/cents'
import { ownValue } from '../../sync/rows/ownValue'
import { upsertVirtualSkuAggregate, type VirtualSkuReportAggregate } from '../goods/virtualSku'
import {
  type AllocatedLine,
  allocateSalesReportAmounts,
  type ReportDetailRow,
  type SalesReportSlices,
} from './allocation'
import { detailCost } from './metrics'

type MaybeText = string | null | undefined

export interface SalesDetailRow extends ReportDetailRow {
  readonly skuBusinessId: string
  readonly productBusinessId?: MaybeText
  readonly productCode?: MaybeText
  readonly sku?: MaybeText
  readonly colorName?: MaybeText
  readonly sizeName?: MaybeText
  /** On the lines of an exchange. */
  readonly exchangeId?: MaybeText
}

/** How the catalogue describes a SKU today; it fills in what a line doesn't say. */
export interface SkuDescriptor {
  readonly productBusinessId: string
  readonly sku: string
  readonly colorName: string | null
  readonly sizeName: string | null
}

export interface SalesSkuAggregate extends Readonly<VirtualSkuReportAggregate> {
  /** Pieces handed out, and taken back, in exchanges; `quantity` is the net of all sales. */
  readonly outQuantity: number
  readonly returnQuantity: number
  readonly documentKeys: ReadonlySet<string>
}

interface OpenAggregate extends VirtualSkuReportAggregate {
  outQuantity: number
  returnQuantity: number
  readonly documentKeys: Set<string>
}

/** By SKU; by the colour and size on the line where a product is kept as a single SKU. */
export function collectSalesSkuAggregates({
  skuDescriptors,
  productSpecModeMap,
  ...slices
}: SalesReportSlices<SalesDetailRow> & {
  readonly skuDescriptors: Readonly<Record<string, SkuDescriptor>>
  readonly productSpecModeMap: Readonly<Record<string, string>>
}): Readonly<Record<string, SalesSkuAggregate>> {
  const aggregates = new Map<string, OpenAggregate>()

  const add = ({ source, netAmount }: AllocatedLine<SalesDetailRow>, sign: 1 | -1) => {
    const descriptor = ownValue(skuDescriptors, source.skuBusinessId)
    const productBusinessId = source.productBusinessId || descriptor?.productBusinessId || ''
    const row = {
      skuBusinessId: source.skuBusinessId,
      productBusinessId,
      specMode: ownValue(productSpecModeMap, productBusinessId),
      productCode: source.productCode,
      sku: source.sku || descriptor?.sku,
      colorName: source.colorName || descriptor?.colorName,
      sizeName: source.sizeName || descriptor?.sizeName,
      quantity: sign * (source.quantity ?? 0),
      salesAmount: netAmount,
      costAmount: sign * detailCost(source),
    }
    const aggregate = upsertVirtualSkuAggregate(aggregates, row, openAggregate)
    aggregate.documentKeys.add(exchangeLineDocumentKey(source))
    return aggregate
  }

  const { orderDetails, outDetails, returnDetails } = allocateSalesReportAmounts(slices)
  for (const line of orderDetails) add(line, 1)
  for (const line of outDetails) {
    const aggregate = add(line, 1)
    aggregate.outQuantity = safeAdd(aggregate.outQuantity, line.source.quantity ?? 0)
  }
  for (const line of returnDetails) {
    const aggregate = add(line, -1)
    aggregate.returnQuantity = safeAdd(aggregate.returnQuantity, line.source.quantity ?? 0)
  }
  return Object.fromEntries(aggregates)
}

/** Names the document of a line; an exchange that has no number yet goes by its id. */
export function exchangeLineDocumentKey(
  line: Pick<SalesDetailRow, 'exchangeId'> & { readonly billNo?: MaybeText },
): string {
  return line.billNo?.trim() || `ex:${line.exchangeId}`
}

function openAggregate(initial: VirtualSkuReportAggregate): OpenAggregate {
  return { ...initial, outQuantity: 0, returnQuantity: 0, documentKeys: new Set() }
}

/*
 * Builds the slips of purchase orders and purchase returns, either from the header and lines a
 * page already holds or by reading the latest ones by bill number. Both ways meet in
 * toPrintOptions, and FORMATTERS then picks the layout by type. A missing header ends in undefined
 * before a formatter is reached.
 */
import { resolvePartnerDisplayName } from '@corvane/shared/ledger'
import type { SpecAxisLabels } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import {
  type BillKey,
  findLatestHeaderByBillNo,
  listLatestDetailsByBillNo,
} from '../../../database/queries/versionedRows'
import type { PrintableDocument } from '../../../printing/document'
import {
  type PurchasePrintOptions,
  purchaseOrderFormatter,
  purchaseReturnFormatter,
} from '../../../printing/formatters/purchase'
import { type PrintableLine, toPrintLine } from '../../../printing/prepare/salesOrder'
import { usePermission } from '../../../services/rights/rights'
import { useAppSession } from '../../../services/session/useAppSession'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { headerToPrint, type ShownHeader } from './shownDocuments'
import { useShareDocument } from './useShareDocument'

type PurchaseType = 'purchase_orders' | 'purchase_returns'

/**
 * Discount and paid amount may be null, absent or a number. toPrintOptions folds null into
 * undefined for the formatters.
 */
interface PurchaseHeader extends ShownHeader {
  readonly shopId: string
  readonly supplierName: string | null
  readonly totalAmount: number
  readonly discountAmount?: number | null | undefined
  readonly finalAmount?: number | undefined
  readonly paidAmount?: number | null | undefined
}

interface PurchaseToPrint {
  readonly document: PurchaseHeader | undefined
  readonly details: readonly PrintableLine[]
  readonly partnerDeleted: boolean
}

export interface SharedPurchase extends PurchaseToPrint {
  readonly type: PurchaseType
  readonly operatorName: string | undefined
}

/**
 * The keys are the same strings as PurchaseType, so the type that names the header table also
 * picks the formatter. A new purchase type needs an entry here as well as its details table in
 * readPurchase.
 */
const FORMATTERS = {
  purchase_orders: purchaseOrderFormatter,
  purchase_returns: purchaseReturnFormatter,
} as const

/** Only for those who may know what goods cost: the slip says it. */
export function useSharePurchase({ type, operatorName, ...purchase }: SharedPurchase) {
  const labels = useSpecAxisLabels()
  const canViewPrices = usePermission('sensitive.price.purchase')
  const { print, share, ticketElement } = useShareDocument({
    type,
    shopId: purchase.document?.shopId ?? '',
    operatorName,
    // The page's own header and lines are printed, so the read on offer goes unused and the slip
    // matches what was last rendered.
    prepareCommands: async (_read, context, template) => {
      const options = toPrintOptions(purchase, labels)
      return options && FORMATTERS[type](context, options, template)
    },
  })
  // The right is applied only here, after the hooks have run, because React needs the same hooks
  // in the same order on each render. Without it both actions are undefined and the caller has to
  // cope with their absence. ticketElement is returned either way and stays empty until a share
  // fills it.
  return canViewPrices
    ? { print, share, ticketElement }
    : { print: undefined, share: undefined, ticketElement }
}

/** A purchase that has just been written. */
export function usePrintablePurchase(
  type: PurchaseType,
  billNo: string | undefined,
): PrintableDocument {
  const { tenantId, shopId, user } = useAppSession()
  const labels = useSpecAxisLabels()
  return {
    type,
    shopId,
    operatorName: user?.name,
    prepareCommands: async ({ database }, context, template) => {
      if (!billNo) return undefined
      const purchase = await readPurchase(database, type, { tenantId, billNo })
      // readPurchase brings back only the header and the lines, so the deleted mark that
      // toPrintOptions requires is given here as false.
      const options = toPrintOptions({ ...purchase, partnerDeleted: false }, labels)
      return options && FORMATTERS[type](context, options, template)
    },
  }
}

/**
 * Both queries need nothing but the bill key, so they run side by side, and a rejection of either
 * fails the whole read. Lines are fetched even if there turns out to be no header; toPrintOptions
 * then drops them.
 */
async function readPurchase(
  database: Database,
  type: PurchaseType,
  bill: BillKey,
): Promise<Omit<PurchaseToPrint, 'partnerDeleted'>> {
  const isReturn = type === 'purchase_returns'
  const [document, details] = await Promise.all([
    findLatestHeaderByBillNo(database, type, bill),
    isReturn
      ? listLatestDetailsByBillNo(database, 'purchase_return_details', bill)
      : listLatestDetailsByBillNo(database, 'purchase_order_details', bill),
  ])
  return { document, details }
}

/**
 * Null amounts become undefined but zero is kept, since ?? replaces only null and undefined: a
 * discountAmount of null gives undefined, while 0 stays 0. Lines go through the same toPrintLine
 * as sales orders, and each is marked as no repurchase.
 */
function toPrintOptions(
  { document, details, partnerDeleted }: PurchaseToPrint,
  labels: SpecAxisLabels,
): PurchasePrintOptions | undefined {
  if (!document) return undefined
  return {
    ...headerToPrint(document),
    supplierName: resolvePartnerDisplayName('supplier', document.supplierName),
    partnerDeleted,
    items: details.map((line) => ({ ...toPrintLine(line, labels), isRepurchase: false })),
    totalAmount: document.totalAmount,
    discount: document.discountAmount ?? undefined,
    finalAmount: document.finalAmount,
    paidAmount: document.paidAmount ?? undefined,
  }
}

/** What the card of each kind of document says. */

import {
  type ExchangePieceCounts,
  embeddedFinancialSourceTable,
  formatExpenseTypeLabel,
  WALK_IN_DISPLAY_NAME,
} from '@corvane/shared/ledger'
import { formatCurrencyCompact, formatQuantityDisplay } from '@corvane/shared/money'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { formatSensitiveInventory } from '@corvane/shared/records'
import {
  type FinancialType,
  getFinancialHeroAmountPresentation,
} from '../../documents/detail/kinds/financialAmount'
import {
  formatSignedQuantity,
  formatYen,
  signedDiffColor,
} from '../../documents/detail/page/metrics'
import type { OpenAmounts } from '../../queries/documents/openAmounts'
import type { PartnerRef } from '../../queries/partners/deletionStates'
import { Colors } from '../../ui/tokens'
import type { DocumentCardData } from './cardData'
import type { DocumentType } from './categories'

export interface DocumentStatsItem {
  /**
   * The wording can depend on the amount, as moneyStats shows, so it is no stable key for a
   * figure.
   */
  readonly label: string
  readonly value: string
  /** The figure that the card is about. */
  readonly isPrimary?: boolean | undefined
  readonly valueColor?: string | undefined
}

export interface CardContext {
  /**
   * The two rights mask values and don't remove items, so a card has the same rows for everybody.
   */
  readonly canViewPurchasePrices: boolean
  readonly canViewStock: boolean
  readonly getShopName: (shopId: string) => string
  readonly openAmounts?: OpenAmounts | undefined
  /** Of a sales return: the pieces that came back and those that went out. */
  readonly pieces?: string | undefined
}

export interface DocumentCardContent {
  /** Empty for a document without a partner. */
  readonly title: string
  /**
   * For an empty title: the walk-in name on customer documents, 供应商 on supplier ones. own() sets
   * it to the title itself.
   */
  readonly placeholder: string
  /**
   * Set for customer and supplier documents even when the record has no partner, and partnerId is
   * then an empty string.
   */
  readonly partner?: PartnerRef | undefined
  readonly stats: readonly DocumentStatsItem[]
  readonly notes: readonly string[]
  readonly paymentMethod?: string | undefined
  /** Taken or paid together with a document. */
  readonly isEmbedded?: boolean | undefined
}

export function describeDocumentCard(
  documentType: DocumentType,
  data: DocumentCardData,
  context: CardContext,
): DocumentCardContent {
  return DESCRIPTIONS[documentType](data, context)
}

/** Unknown counts must not read as none. */
export function formatExchangePieceCountValue(
  counts: ExchangePieceCounts | undefined,
  isPending: boolean,
): string {
  if (counts) {
    // Returned pieces come first and those handed out second, the order of the 退/换 label on the
    // sales return card.
    return [counts.returnQuantity, counts.outQuantity]
      .map((quantity) => formatQuantityDisplay(quantity))
      .join('/')
  }
  // Dashes appear only while the counts are on their way. Once nothing is pending, missing counts
  // do read as zero.
  return isPending ? '--/--' : '0/0'
}

type Describe = (data: DocumentCardData, context: CardContext) => DocumentCardContent

/**
 * Yields no stats, so a describer that spreads this has to add them.
 */
const ofCustomer = ({ tenantId, customerId, customerName: title }: DocumentCardData) => {
  // The const assertion keeps 'customers' a literal type, which a PartnerRef needs in place of any
  // string.
  const partner = { tenantId, partnerTable: 'customers', partnerId: customerId } as const
  return { title, placeholder: WALK_IN_DISPLAY_NAME, partner, notes: [] }
}
const ofSupplier = ({ tenantId, supplierId, supplierName: title }: DocumentCardData) => {
  const partner = { tenantId, partnerTable: 'suppliers', partnerId: supplierId } as const
  return { title, placeholder: '供应商', partner, notes: [] }
}

/**
 * Order matters in these literals: the spread base comes first, so that the notes of a count or an
 * expense replace its empty ones.
 */
const DESCRIPTIONS: Readonly<Record<DocumentType, Describe>> = {
  // The amounts of a sale are shown whatever the rights, hence the fixed true. A purchase passes
  // the right to see purchase prices instead.
  sales: (data) => ({ ...ofCustomer(data), stats: orderStats(data, ['应收', '已收'], true) }),
  purchase: (data, { canViewPurchasePrices }) => ({
    ...ofSupplier(data),
    stats: orderStats(data, ['应付', '已付'], canViewPurchasePrices),
  }),
  receipt: (data) => ({ ...ofCustomer(data), ...money('receipt', 'receipts', data) }),
  payment: (data) => ({ ...ofSupplier(data), ...money('payment', 'payments', data) }),
  // The default applies only where the context has no pieces at all; a '--/--' handed in is shown
  // as it is.
  salesReturn: (data, { pieces = '0/0' }) => ({
    ...ofCustomer(data),
    stats: [
      { label: '退货额', value: formatCurrencyCompact(data.returnTotalAmount) },
      { label: '换货额', value: formatCurrencyCompact(data.outTotalAmount) },
      { label: '退/换', value: pieces },
    ],
  }),
  // The quantity stays readable without the right to see prices; only the amount is masked.
  purchaseReturn: (data, { canViewPurchasePrices }) => ({
    ...ofSupplier(data),
    stats: [
      { label: '数量', value: String(data.totalQuantity) },
      {
        label: '退货额',
        value: formatYen(data.totalAmount, canViewPurchasePrices),
        isPrimary: true,
        valueColor: Colors.success.main,
      },
    ],
  }),
  // The difference gets its sign first and is then masked as a whole. The colour goes too, since
  // it follows the difference and would hint at what the mask hides. With the right, a difference
  // of 5 reads +5.
  inventoryCheck: ({ totalQuantity, diffQuantity, remark }, { canViewStock }) => ({
    ...own('库存盘点'),
    stats: [
      { label: '实际', value: formatSensitiveInventory(totalQuantity, canViewStock) },
      {
        label: '净差异',
        value: formatSensitiveInventory(formatSignedQuantity(diffQuantity), canViewStock),
        isPrimary: true,
        valueColor: canViewStock ? signedDiffColor(diffQuantity) : undefined,
      },
    ],
    notes: remark ? [`备注: ${formatIdentifierCodeForDisplay(remark)}`] : [],
  }),
  // A shop that isn't known reads as a dash: source a without a target gives 'a -> -'. The sign of
  // the quantity is dropped, so -6 reads 6.
  inventoryTransfer: ({ sourceShopId, targetShopId, totalQuantity }, { getShopName }) => ({
    ...own([sourceShopId, targetShopId].map((id) => (id ? getShopName(id) : '-')).join(' -> ')),
    stats: [{ label: '数量', value: String(Math.abs(totalQuantity)), isPrimary: true }],
  }),
  expense: ({ expenseType, amount, payee, paymentMethod }) => ({
    ...own(formatExpenseTypeLabel(expenseType)),
    stats: [moneyStats('expense', amount)],
    notes: payee ? [`收款人: ${payee}`] : [],
    paymentMethod,
  }),
}

/**
 * For kinds that belong to no partner. There is no partner key, and the title doubles as the
 * placeholder.
 */
function own(title: string) {
  return { title, placeholder: title, notes: [] }
}

/**
 * Sales and purchases share this layout and differ in the pair of labels. The right masks both
 * amounts but not the quantity: 应付 ¥**, 已付 ¥**, 数量 12.
 */
function orderStats(
  { finalAmount, paidAmount, totalQuantity }: DocumentCardData,
  [due, paid]: readonly [string, string],
  canViewPrices: boolean,
): readonly DocumentStatsItem[] {
  return [
    { label: due, value: formatYen(finalAmount, canViewPrices), isPrimary: true },
    {
      label: paid,
      value: formatYen(paidAmount, canViewPrices),
      valueColor: Colors.primary.main,
    },
    { label: '数量', value: String(totalQuantity) },
  ]
}

/**
 * The type chooses the wording and the table decides whether the document is embedded, so the two
 * must name the same kind: 'receipt' goes with 'receipts'.
 */
function money(
  type: FinancialType,
  table: 'receipts' | 'payments',
  { amount, paymentMethod, referenceType }: DocumentCardData,
) {
  // Embedded means that the shared lookup finds a source table for the reference type. These keys
  // are spread over the partner's, which they don't overlap.
  return {
    stats: [moneyStats(type, amount)],
    paymentMethod,
    isEmbedded: embeddedFinancialSourceTable(table, referenceType) !== undefined,
  }
}

/**
 * Label and text both follow the sign: a receipt of -50 reads 退款金额 ￥50, an expense of -30 reads
 * 费用冲回 ￥30. The minus is carried by the words, so the label must not be fixed elsewhere.
 */
function moneyStats(type: FinancialType, amount: number): DocumentStatsItem {
  const { label, text, color } = getFinancialHeroAmountPresentation(type, amount)
  return { label, value: text, isPrimary: true, valueColor: color }
}

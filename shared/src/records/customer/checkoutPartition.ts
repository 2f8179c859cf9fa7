/** Which lines of an order request the shop can still sell. */

export interface CheckoutCatalogState {
  readonly productDeleted: boolean
  readonly skuDeleted: boolean
  readonly productStatus: string
}

interface CheckoutEntry<Line> {
  readonly line: Line
  /** Nothing when this device doesn't know the product yet. */
  readonly catalog?: CheckoutCatalogState | undefined
  readonly label: string
}

type CheckoutPartition<Line> =
  | {
      readonly ok: true
      readonly keep: readonly Line[]
      readonly skipped: readonly Line[]
      readonly skippedLabels: readonly string[]
      readonly reminderMessage?: string | undefined
    }
  | {
      readonly ok: false
      readonly code: 'unsynced'
      readonly labels: readonly string[]
      readonly message: string
    }
  | { readonly ok: false; readonly code: 'none_orderable'; readonly message: string }

export const CHECKOUT_NONE_ORDERABLE_MESSAGE = '无法取单，商品均已删除或已下架'

export function isCheckoutCatalogLineOrderable(catalog: CheckoutCatalogState): boolean {
  return !catalog.productDeleted && !catalog.skuDeleted && catalog.productStatus === 'active'
}

/** An unknown product stops the whole request: leaving it out would sell the customer too little. */
export function partitionOrderLinesForCheckout<Line>(
  entries: readonly CheckoutEntry<Line>[],
): CheckoutPartition<Line> {
  const labels = entries.filter((entry) => !entry.catalog).map((entry) => entry.label)
  if (labels.length > 0) {
    return { ok: false, code: 'unsynced', labels, message: buildCheckoutUnsyncedMessage(labels) }
  }
  const isOrderable = ({ catalog }: CheckoutEntry<Line>) =>
    catalog !== undefined && isCheckoutCatalogLineOrderable(catalog)
  const keep = entries.filter(isOrderable)
  if (keep.length === 0) {
    return { ok: false, code: 'none_orderable', message: CHECKOUT_NONE_ORDERABLE_MESSAGE }
  }
  const skipped = entries.filter((entry) => !isOrderable(entry))
  const skippedLabels = skipped.map((entry) => entry.label)
  return {
    ok: true,
    keep: keep.map((entry) => entry.line),
    skipped: skipped.map((entry) => entry.line),
    skippedLabels,
    reminderMessage: buildCheckoutSkippedReminderMessage(skippedLabels),
  }
}

export function buildCheckoutUnsyncedMessage(labels: readonly string[]): string {
  return `找不到商品${formatCheckoutLabels(labels)}，请先同步后再取单`
}

export function buildCheckoutSkippedReminderMessage(labels: readonly string[]): string | undefined {
  if (labels.length === 0) return undefined
  return `以下商品已删除或已下架，已自动跳过：${formatCheckoutLabels(labels)}`
}

/** The first three by name; each counts once. */
export function formatCheckoutLabels(labels: readonly string[]): string {
  const distinct = [...new Set(labels.map((label) => label.trim()).filter(Boolean))]
  if (distinct.length === 0) return '部分商品'
  const named = distinct
    .slice(0, 3)
    .map((label) => `「${label}」`)
    .join('、')
  return distinct.length > 3 ? `${named}等${distinct.length}款` : named
}

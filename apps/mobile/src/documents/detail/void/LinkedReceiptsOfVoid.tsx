/*
 * Shows, before a sale is voided, which of its receipts will be voided with it and which stay. The
 * hook's result comes in as props and passes through failure, loading and empty before anything is
 * listed. `divideReceipts` then makes the split, and each receipt is drawn as a row with notes of
 * its own. The bare row is exported, because settlements of other documents are shown in the same
 * way. Nothing here voids anything.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { LoadFailedView } from '../../../ui/LoadFailedView'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import { divideReceipts } from './cascade'
import type { LinkedReceiptItem } from './linkedReceipts'
import {
  buildLinkedReceiptAmountLabel,
  buildLinkedReceiptMultiExplanation,
  buildLinkedReceiptSectionTitle,
  describeReceivingAgain,
} from './texts'
import type { SalesOrderVoidLinkedReceipts } from './useSalesOrderVoidLinkedReceipts'

/** In the dialog that voids a sale: which receipts go with it, which stay, and why. */
export function LinkedReceiptsOfVoid({
  failed,
  readAgain,
  context,
  voidLinkedReceiptDisabledReason,
  isReopening,
}: SalesOrderVoidLinkedReceipts & { readonly isReopening: boolean }) {
  // Failure is tested before the missing context; otherwise a failed read without a context would
  // show the searching text and offer no retry.
  if (failed) return <LoadFailedView onRetry={readAgain} testID="linked-receipts-failed" />
  if (!context) {
    return (
      <AppText role="body" style={styles.note}>
        正在查找关联收款单…
      </AppText>
    )
  }
  const { items } = context
  // An empty list means the search is done and found nothing, unlike a missing context, so the
  // section disappears.
  if (items.length === 0) return null
  // Of two receipts with remainders 0 and 20, the first is voided and the second retained. With a
  // disabled reason both are retained, and the reason is shown below them.
  const { voided, retained } = divideReceipts(items, voidLinkedReceiptDisabledReason)
  // The title counts only the receipts that go, and these are listed first. `includes` compares by
  // identity, which works because both lists hold the very objects of `items`.
  return (
    <View style={styles.section}>
      <AppText role="body" style={styles.title}>
        {buildLinkedReceiptSectionTitle(voided.length)}
      </AppText>
      {[...voided, ...retained].map((item) => (
        <Receipt
          key={item.sourceBillNo}
          item={item}
          isVoided={voided.includes(item)}
          isReopening={isReopening}
        />
      ))}
      {voidLinkedReceiptDisabledReason && (
        <AppText role="label" style={styles.note}>
          {voidLinkedReceiptDisabledReason}
        </AppText>
      )}
    </View>
  )
}

function Receipt({
  item,
  isVoided,
  isReopening,
}: {
  readonly item: LinkedReceiptItem
  readonly isVoided: boolean
  readonly isReopening: boolean
}) {
  // A remainder above 0 is money that was not taken for this sale. It is also what makes
  // `divideReceipts` keep the receipt, so this note explains the 保留 beside it.
  const { sourceBillNo, prepaymentRemainder, receiptDate } = item
  return (
    <LinkedMoney
      billNo={sourceBillNo}
      amountText={buildLinkedReceiptAmountLabel(item)}
      isVoided={isVoided}
    >
      {isVoided && isReopening && (
        <AppText role="label" style={styles.note}>
          {describeReceivingAgain(receiptDate)}
        </AppText>
      )}
      {prepaymentRemainder > 0 && (
        <AppText role="label" style={styles.note}>
          {`其中 ${formatCurrencyCompact(prepaymentRemainder)} 不是为本单收的。${buildLinkedReceiptMultiExplanation()}`}
        </AppText>
      )}
    </LinkedMoney>
  )
}

/** A receipt or payment, and what becomes of it. */
export function LinkedMoney({
  billNo,
  amountText,
  isVoided,
  children,
}: {
  readonly billNo: string
  /**
   * Already formatted: the caller decides whether the amount may be seen.
   */
  readonly amountText: string
  readonly isVoided: boolean
  readonly children?: ReactNode
}) {
  // The test id says receipt for payments too, as `SettlementsOfVoid` draws its rows here.
  return (
    <View testID={`linked-receipt-${billNo}`} style={styles.receipt}>
      <View style={styles.receiptHead}>
        <AppText role="body" style={styles.billNo}>
          {billNo}
        </AppText>
        <AppText role="numeric" style={styles.amount}>
          {amountText}
        </AppText>
        <AppText role="label" style={isVoided ? styles.voided : styles.kept}>
          {isVoided ? '作废' : '保留'}
        </AppText>
      </View>
      {children}
    </View>
  )
}

/**
 * `flex: 1` with `minWidth: 0` lets a long bill number shrink instead of pushing the amount and
 * the outcome out of the row.
 */
const styles = StyleSheet.create({
  section: { gap: Spacing.sm },
  title: { fontWeight: '600' },
  note: { color: Colors.text.secondary },
  receipt: {
    gap: Spacing.xs,
    padding: Spacing.md,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.tertiary,
  },
  receiptHead: { flexDirection: 'row', alignItems: 'baseline', gap: Spacing.sm },
  billNo: { flex: 1, minWidth: 0 },
  amount: { fontWeight: '600' },
  voided: { color: Colors.danger, fontWeight: '600' },
  kept: { color: Colors.text.secondary, fontWeight: '600' },
})

import { formatLabeledImpactAmount } from '@corvane/shared/money'
import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { DialogButton } from '../../../ui/dialogs/DialogButton'
import { KeyboardSafeDialog } from '../../../ui/dialogs/KeyboardSafeDialog'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../../ui/tokens'
import type { PlainTotal } from './OrderSummarySection'

export interface SuccessDialogProps {
  readonly title: string
  readonly billNo: string
  readonly amount: WrittenAmount | PlainTotal
  /** Who it is for and what stays open: here a slip is still mended easily. */
  readonly settled?: string | undefined
  /** Missing on documents that aren't printed. */
  readonly onPrint?: (() => void) | undefined
  readonly nextLabel?: string | undefined
  /** Also when the dialog is closed otherwise. */
  readonly onNext: () => void
}

interface WrittenAmount {
  /** "实收金额", "应退总计" … */
  readonly label: string
  /** Missing for users who may not see it. */
  readonly yuan: number | undefined
}

/** Says that a document is written, and offers its receipt and the next document. */
export function SuccessDialog({
  title,
  billNo,
  amount,
  settled,
  onPrint,
  nextLabel = '再来一单',
  onNext,
}: SuccessDialogProps) {
  return (
    <KeyboardSafeDialog
      visible
      title={title}
      onDismiss={onNext}
      givesWay
      actions={
        <View style={styles.actions}>
          {onPrint && (
            <DialogButton rank="choice" label="打印小票" onPress={onPrint} style={styles.action} />
          )}
          <DialogButton rank="main" label={nextLabel} onPress={onNext} style={styles.action} />
        </View>
      }
    >
      <View style={styles.body}>
        <AppIcon name="Check" size={48} color={Colors.success.main} />
        <AppText
          role="display"
          numberOfLines={1}
          style={[
            styles.amount,
            'text' in amount && { color: amount.color ?? Colors.text.primary },
          ]}
        >
          {'text' in amount ? amount.text : textOf(amount)}
        </AppText>
        <AppText role="body" style={styles.meta}>
          {amount.label}
        </AppText>
        {settled && (
          <AppText role="body" style={styles.settled}>
            {settled}
          </AppText>
        )}
        <AppText role="body" selectable style={styles.meta}>{`单据号：${billNo}`}</AppText>
      </View>
    </KeyboardSafeDialog>
  )
}

function textOf({ yuan }: WrittenAmount): string {
  return yuan === undefined ? HIDDEN_AMOUNT : formatLabeledImpactAmount(yuan)
}

const styles = StyleSheet.create({
  body: { alignItems: 'center', gap: Spacing.xs },
  amount: { marginTop: Spacing.sm, color: Colors.danger, fontWeight: '700' },
  settled: { textAlign: 'center' },
  meta: { color: Colors.text.secondary },
  actions: { flex: 1, flexDirection: 'row', gap: Spacing.sm },
  action: { flex: 1 },
})

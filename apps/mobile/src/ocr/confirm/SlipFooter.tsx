/*
 * Shows the totals of the slip and what blocks it, with the buttons to cancel and confirm beneath.
 * It keeps no state of its own: the totals are worked out from the rows on every render, so an
 * edit to a row shows here at once. A problem does two things, it fills the hint and disables the
 * confirm button, and both callbacks go straight to the buttons.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { dockFooterStyles } from '../../ui/business/dockFooterStyles'
import { contentColumn } from '../../ui/layout/contentColumn'
import { Colors, Spacing } from '../../ui/tokens'
import { sumUpRows } from './rowTexts'
import type { OcrConfirmState } from './session'

interface SlipFooterProps {
  readonly rows: OcrConfirmState
  /** What keeps the rows from the purchase. */
  readonly problem: string | undefined
  /**
   * While this is true the cancel button is disabled and the confirm button shows that it is
   * loading, so that nobody leaves halfway through the writing.
   */
  readonly isConfirming: boolean
  readonly onCancel: () => void
  readonly onConfirm: () => void
}

/** What the rows add up to, for a look at the foot of the slip, and the way on. */
export function SlipFooter({ rows, problem, isConfirming, onCancel, onConfirm }: SlipFooterProps) {
  // Added to the padding rather than used in its place: a device without an inset still gets the
  // medium spacing.
  const { bottom } = useSafeAreaInsets()
  const { products, pieces, amount } = sumUpRows(rows)
  return (
    <View style={[dockFooterStyles.dockSurface, { paddingBottom: bottom + Spacing.md }]}>
      <View style={[contentColumn, styles.column]}>
        <View style={styles.line}>
          <AppText role="label">
            {`${products}款 · ${pieces}件 · ${formatCurrencyCompact(amount)}`}
          </AppText>
          <AppText role="label" accessibilityLiveRegion="polite" style={styles.hint}>
            {problem}
          </AppText>
        </View>
        <View style={styles.line}>
          <ActionButton variant="secondary" disabled={isConfirming} onPress={onCancel}>
            取消
          </ActionButton>
          <ActionButton
            disabled={problem !== undefined}
            loading={isConfirming}
            onPress={onConfirm}
            style={styles.confirm}
          >
            加入进货单
          </ActionButton>
        </View>
      </View>
    </View>
  )
}

/**
 * The hint and the confirm button take the width that their neighbours leave.
 */
const styles = StyleSheet.create({
  column: { gap: Spacing.sm, paddingHorizontal: Spacing.lg },
  line: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  hint: { flex: 1, textAlign: 'right', color: Colors.warning.main },
  confirm: { flex: 1 },
})

import { PRICE_DECIMAL } from '@corvane/shared/recognition'
import { Platform, StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { focusOnceDrawn } from '../inputs/focusOnceDrawn'
import { SmartVoiceInput } from '../inputs/SmartVoiceInput'
import { Colors, Radius, Spacing } from '../tokens'
import { DialogActions } from './DialogActions'
import { KeyboardSafeDialog } from './KeyboardSafeDialog'
import { useDraft } from './useDraft'
import { type ValueDialogProps, ValueSubject } from './ValueSubject'

export interface DiscountDialogProps extends ValueDialogProps {
  /** The text as it was written; the caller reads and checks it. */
  readonly onConfirm: (text: string) => void
}

export function DiscountDialog({
  value,
  title,
  contextInfo,
  inputId = 'input-value-dialog-discount',
  onConfirm,
  onCancel,
}: DiscountDialogProps) {
  const [draft, setDraft] = useDraft(value, withoutZero)
  const shownTitle = title || '优惠金额'
  const confirm = () => onConfirm(draft || '0')
  return (
    <KeyboardSafeDialog
      visible
      title={shownTitle}
      onDismiss={onCancel}
      actions={<DialogActions onCancel={onCancel} onConfirm={confirm} />}
    >
      <ValueSubject text={contextInfo} />
      <View style={styles.amount}>
        <AppText role="display" style={styles.currency}>
          ¥
        </AppText>
        <SmartVoiceInput
          ref={focusOnceDrawn}
          mode="unstyled"
          fillContainer
          showIcon={false}
          selectTextOnFocus
          inputId={inputId}
          voicePurposeId={PRICE_DECIMAL}
          voiceFeedbackLabel={shownTitle}
          keyboardType="decimal-pad"
          placeholder="0"
          value={draft}
          onChangeText={setDraft}
          onSubmitEditing={confirm}
          inputStyle={styles.field}
        />
      </View>
    </KeyboardSafeDialog>
  )
}

/** An amount of 0 is an empty field, so that nobody has to delete it first. */
function withoutZero(value: string): string {
  return value === '0' ? '' : value
}

const styles = StyleSheet.create({
  amount: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.tertiary,
  },
  currency: { fontWeight: '600' },
  field: { height: Platform.OS === 'ios' ? 48 : 56, fontSize: 40, fontWeight: '700' },
})

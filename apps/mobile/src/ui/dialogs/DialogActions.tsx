/*
 * Places a cancel and a confirm button side by side and passes their presses straight to the
 * caller. It keeps no state and closes nothing itself.
 */
import { StyleSheet, View } from 'react-native'
import { Spacing } from '../tokens'
import { DialogButton } from './DialogButton'

export interface DialogActionsProps {
  readonly onCancel: () => void
  readonly onConfirm: () => void
  readonly confirmLabel?: string | undefined
  readonly isDestructive?: boolean | undefined
  readonly isDisabled?: boolean | undefined
  readonly confirmTestID?: string | undefined
}

/** The action row of a dialog: cancel at the left, the answer at the right, twice as wide. */
export function DialogActions({
  onCancel,
  onConfirm,
  confirmLabel = '确定',
  confirmTestID,
  ...confirm
}: DialogActionsProps) {
  // The rest props, isDestructive and isDisabled, reach the confirm button only, so cancel can
  // still be pressed while confirming is disabled.
  return (
    <View style={styles.row}>
      <DialogButton rank="cancel" label="取消" onPress={onCancel} style={styles.cancel} />
      <DialogButton
        {...confirm}
        rank="main"
        label={confirmLabel}
        onPress={onConfirm}
        style={styles.confirm}
        testID={confirmTestID}
      />
    </View>
  )
}

/**
 * Of 300 points left beside the gap, cancel gets 100 and confirm 200.
 */
const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', gap: Spacing.sm },
  cancel: { flex: 1 },
  confirm: { flex: 2 },
})

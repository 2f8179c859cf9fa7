/*
 * Shows the progress text under a spinner for as long as there is one. Being visible hangs on
 * undefined alone, so an empty text would still keep the dialog up. A request to dismiss it does
 * nothing: whoever owns the progress has to clear it, after failures too.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { KeyboardSafeDialog } from '../../ui/dialogs/KeyboardSafeDialog'
import { Colors, Spacing } from '../../ui/tokens'

/** A page takes some seconds, and can't be given up. Nothing is being read without a progress. */
export function ReadingSlipDialog({ progress }: { readonly progress: string | undefined }) {
  return (
    <KeyboardSafeDialog
      visible={progress !== undefined}
      title="正在识别进货单"
      onDismiss={() => undefined}
    >
      <View style={styles.content}>
        <ActivityIndicator size="large" color={Colors.primary.main} aria-label="识别中" />
        <AppText role="body" style={styles.text}>
          {progress}
        </AppText>
      </View>
    </KeyboardSafeDialog>
  )
}

const styles = StyleSheet.create({
  content: { alignItems: 'center', gap: Spacing.md, paddingVertical: Spacing.lg },
  text: { color: Colors.text.secondary },
})

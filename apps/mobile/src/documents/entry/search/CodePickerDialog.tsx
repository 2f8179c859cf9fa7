import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { Pressable, ScrollView, StyleSheet } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { DialogButton } from '../../../ui/dialogs/DialogButton'
import { KeyboardSafeDialog } from '../../../ui/dialogs/KeyboardSafeDialog'
import { Colors } from '../../../ui/tokens'

export interface CodePickerDialogProps {
  readonly visible: boolean
  readonly candidates?: readonly string[] | undefined
  readonly onSelect: (code: string) => void
  readonly onCancel: () => void
  readonly title?: string | undefined
}

/** Asks which of several product codes was meant. */
export function CodePickerDialog({
  visible,
  candidates = [],
  onSelect,
  onCancel,
  title = '选择款号',
}: CodePickerDialogProps) {
  return (
    <KeyboardSafeDialog
      visible={visible}
      title={title}
      onDismiss={onCancel}
      actions={<DialogButton rank="cancel" label="取消" onPress={onCancel} style={styles.cancel} />}
    >
      <ScrollView showsVerticalScrollIndicator={false} style={styles.list}>
        {candidates.map((code, index) => (
          <Pressable
            // biome-ignore lint/suspicious/noArrayIndexKey: equal codes are different products
            key={index}
            role="button"
            onPress={() => onSelect(code)}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
          >
            <AppText role="body" numberOfLines={1}>
              {formatIdentifierCodeForDisplay(code)}
            </AppText>
          </Pressable>
        ))}
      </ScrollView>
    </KeyboardSafeDialog>
  )
}

const styles = StyleSheet.create({
  list: { maxHeight: 250 },
  row: {
    minHeight: 48,
    justifyContent: 'center',
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
  },
  pressed: { opacity: 0.6 },
  cancel: { flex: 1 },
})

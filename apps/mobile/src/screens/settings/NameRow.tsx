/*
 * Renders an inline editor for a name: a focused text field with a save and a cancel button beside
 * it. It holds no state; the text comes in as a prop, and typing, saving and cancelling go back
 * out through the callbacks, so the parent has to feed each change back in as the new value.
 */
import { StyleSheet, View } from 'react-native'
import { ActionButton } from '../../ui/business/ActionButton'
import { SmartVoiceInput } from '../../ui/inputs/SmartVoiceInput'
import { Spacing } from '../../ui/tokens'

interface NameRowProps {
  readonly placeholder: string
  readonly value: string
  readonly isSaving: boolean
  readonly onChange: (name: string) => void
  readonly onSave: () => void
  readonly onCancel: () => void
}

/** A row of a list while its name is being typed. */
export function NameRow({
  placeholder,
  value,
  isSaving,
  onChange,
  onSave,
  onCancel,
}: NameRowProps) {
  // The save button is off while the trimmed text is empty or a save is running, so "  " can't be
  // pressed through. Submitting from the keyboard calls onSave without that test, so the parent
  // has to check both conditions again.
  return (
    <View style={styles.row}>
      <SmartVoiceInput
        autoFocus
        dense
        fillContainer
        showIcon={false}
        placeholder={placeholder}
        value={value}
        onChangeText={onChange}
        onSubmitEditing={onSave}
      />
      <ActionButton
        size="small"
        disabled={value.trim() === '' || isSaving}
        onPress={onSave}
        style={styles.button}
      >
        保存
      </ActionButton>
      <ActionButton size="small" variant="ghost" onPress={onCancel} style={styles.button}>
        取消
      </ActionButton>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.xs,
    paddingLeft: Spacing.md,
    paddingRight: Spacing.xs,
  },
  button: { paddingHorizontal: Spacing.md },
})

/*
 * Lays out a dialog around the filter controls the caller passes in, with a reset and a confirm
 * button beneath them. It keeps no state: whether it is visible, what is chosen and what each
 * button does belong to the caller, so closing after a confirm is up to `onApply`.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { DialogButton } from '../dialogs/DialogButton'
import { KeyboardSafeDialog } from '../dialogs/KeyboardSafeDialog'
import { Spacing } from '../tokens'

export interface FilterPanelProps {
  readonly visible: boolean
  readonly title: string
  /** `FilterSection`s. */
  readonly children: ReactNode
  readonly onClose: () => void
  readonly onReset: () => void
  readonly onApply: () => void
}

/** More filters than fit beside a list. They hold once they are confirmed. */
export function FilterPanel({
  visible,
  title,
  children,
  onClose,
  onReset,
  onApply,
}: FilterPanelProps) {
  return (
    <KeyboardSafeDialog
      visible={visible}
      title={title}
      onDismiss={onClose}
      actions={
        <View style={styles.actions}>
          <DialogButton rank="cancel" label="重置" onPress={onReset} style={styles.reset} />
          <DialogButton rank="main" label="确认" onPress={onApply} style={styles.apply} />
        </View>
      }
    >
      {children}
    </KeyboardSafeDialog>
  )
}

/**
 * `flex` 1 against 2 gives confirm two thirds of what the gap leaves free.
 */
const styles = StyleSheet.create({
  actions: { flex: 1, flexDirection: 'row', gap: Spacing.md },
  reset: { flex: 1 },
  apply: { flex: 2 },
})

import { StyleSheet } from 'react-native'
import { AppText } from '../AppText'
import { Colors, Spacing } from '../tokens'

/** What the dialogs for a single value have in common. */
export interface ValueDialogProps {
  readonly value: string
  readonly onCancel: () => void
  readonly inputId?: string | undefined
  /** Stands above the input: what the value belongs to. */
  readonly contextInfo?: string | undefined
  readonly title?: string | undefined
}

export function ValueSubject({ text }: { readonly text: string | undefined }) {
  if (!text) return null
  return (
    <AppText role="body" style={styles.text}>
      {text}
    </AppText>
  )
}

const styles = StyleSheet.create({
  text: { marginBottom: Spacing.md, color: Colors.text.secondary, textAlign: 'center' },
})

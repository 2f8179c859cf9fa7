/*
 * Frames the fields of an account form and puts the refusal and the submit button beneath them.
 * The form itself holds no state: the caller passes the refusal and the submit action, while the
 * busy state comes from the session.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useAppSession } from '../../services/session/useAppSession'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'

interface AccountFormProps {
  readonly children: ReactNode
  /**
   * An empty string means there is nothing to tell, and the line isn't drawn.
   */
  readonly refusal: string
  readonly submitLabel: string
  readonly onSubmit: () => void
  /** A dialog is a card already. */
  readonly isInDialog?: boolean | undefined
}

/** The fields of one way in, and its one button. */
export function AccountForm({
  children,
  refusal,
  submitLabel,
  onSubmit,
  isInDialog = false,
}: AccountFormProps) {
  // Shared by the whole session, so the button shows progress for any session work that sets it,
  // not just for this form's own.
  const { isLoading } = useAppSession()
  return (
    <View style={isInDialog ? styles.inDialog : styles.card}>
      {children}
      {refusal !== '' && (
        <AppText role="body" accessibilityRole="alert" style={styles.refusal}>
          {refusal}
        </AppText>
      )}
      <ActionButton fullWidth loading={isLoading} onPress={onSubmit}>
        {submitLabel}
      </ActionButton>
    </View>
  )
}

const styles = StyleSheet.create({
  card: {
    padding: Spacing.lg,
    borderRadius: Radius.item,
    backgroundColor: Colors.surface.primary,
    ...Shadows.subtle,
  },
  inDialog: { paddingBottom: Spacing.sm },
  refusal: { marginBottom: Spacing.md, color: Colors.danger },
})

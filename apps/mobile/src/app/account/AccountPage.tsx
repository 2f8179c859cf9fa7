/*
 * Lays out an account page as a header with content below it, in a centred column inside a form
 * screen that makes way for the keyboard.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { Spacing } from '../../ui/tokens'
import { AuthHeader } from '../forms/AuthHeader'

interface AccountPageProps {
  readonly title: string
  readonly subtitle: string
  readonly children: ReactNode
}

/** One column, as wide as a phone on every device. */
export function AccountPage({ title, subtitle, children }: AccountPageProps) {
  // The insets are added to the spacing, so the content clears the status bar and the home
  // indicator.
  const { top, bottom } = useSafeAreaInsets()
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={[
        styles.content,
        { paddingTop: top + Spacing.huge, paddingBottom: bottom + Spacing.xl },
      ]}
    >
      <View style={styles.column}>
        <AuthHeader title={title} subtitle={subtitle} />
        {children}
      </View>
    </KeyboardSafeFormScreen>
  )
}

/**
 * The column fills narrow screens and stops at 440: on a window 800 wide it stays 440 and is
 * centred.
 */
const styles = StyleSheet.create({
  content: { alignItems: 'center', paddingHorizontal: Spacing.lg },
  column: { width: '100%', maxWidth: 440 },
})

/*
 * Puts the settings cards into one scrolling column with even gaps and padding.
 */
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { PageContainer } from '../../ui/containers/PageContainer'
import { contentColumn } from '../../ui/layout/contentColumn'
import { Spacing } from '../../ui/tokens'

/** One column of cards. */
export function SettingsPage({ children }: { readonly children: ReactNode }) {
  // With "handled", a press on a button counts at once while the keyboard is open, and isn't spent
  // on closing it.
  return (
    <PageContainer>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[contentColumn, styles.page]}
      >
        {children}
      </ScrollView>
    </PageContainer>
  )
}

const styles = StyleSheet.create({ page: { gap: Spacing.lg, padding: Spacing.lg } })

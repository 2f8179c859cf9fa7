import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../../ui/tokens'

export interface EmptyLinesProps {
  readonly icon: string
  readonly title: string
  /** What to do next. */
  readonly hint: string
  /** The ways to add goods, where the screen has others than its search bar. */
  readonly children?: ReactNode
}

/** In place of the lines of a document that has none yet. */
export function EmptyLines({ icon, title, hint, children }: EmptyLinesProps) {
  const iconSize = useChromeSize(64)
  return (
    <View style={styles.page}>
      <AppIcon name={icon} size={iconSize} color={Colors.text.tertiary} />
      <AppText role="title" style={styles.title}>
        {title}
      </AppText>
      <AppText role="body" style={styles.hint}>
        {hint}
      </AppText>
      {children && <View style={styles.actions}>{children}</View>}
    </View>
  )
}

const styles = StyleSheet.create({
  page: {
    alignItems: 'center',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.xl,
    paddingVertical: Spacing.huge,
  },
  title: { marginTop: Spacing.sm, fontWeight: '600', textAlign: 'center' },
  hint: { color: Colors.text.secondary, textAlign: 'center' },
  actions: { alignSelf: 'stretch', marginTop: Spacing.md },
})

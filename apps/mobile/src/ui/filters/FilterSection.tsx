/*
 * Frames one filter control with an optional label, in one of two shapes chosen by `row`.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { Colors, Spacing } from '../tokens'

export interface FilterSectionProps {
  readonly label?: string | undefined
  /** For a switch: the label stands beside it. */
  readonly row?: boolean | undefined
  readonly children: ReactNode
}

/** One filter of a panel. */
export function FilterSection({ label, row = false, children }: FilterSectionProps) {
  // Without a label this is undefined, which React draws as nothing.
  const name = label && (
    <AppText role="body" style={styles.label}>
      {label}
    </AppText>
  )
  // Here the outer view is itself the filled block. In the column shape only the inner view is
  // filled, so the label stays outside it.
  if (row) {
    return (
      <View style={[styles.section, styles.block, styles.row]}>
        {name}
        {children}
      </View>
    )
  }
  return (
    <View style={[styles.section, styles.column]}>
      {name}
      <View style={[styles.block, styles.content]}>{children}</View>
    </View>
  )
}

/**
 * `flexShrink` on the label lets a long one wrap instead of pushing the control out of the row.
 */
const styles = StyleSheet.create({
  section: { marginBottom: Spacing.lg },
  column: { gap: 10 },
  block: { borderRadius: 14, backgroundColor: Colors.background.secondary },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: Spacing.md,
    paddingHorizontal: 16,
    paddingVertical: 14,
  },
  content: { padding: 14 },
  label: { flexShrink: 1, fontWeight: '600' },
})

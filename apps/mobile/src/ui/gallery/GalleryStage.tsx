import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Colors, Spacing } from '../tokens'

/** The grey of a page from edge to edge, for controls that are white cards themselves. */
export function GalleryStage({ children }: { readonly children: ReactNode }) {
  return <View style={styles.stage}>{children}</View>
}

const styles = StyleSheet.create({
  stage: {
    gap: Spacing.md,
    marginHorizontal: -Spacing.lg,
    paddingVertical: Spacing.md,
    backgroundColor: Colors.background.tertiary,
  },
})

/*
 * Frames its children as a titled white-style card with even spacing.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { Colors, Radius, Spacing } from '../tokens'

/** One control of the gallery with its states side by side. */
export function GalleryCard(props: { readonly title: string; readonly children: ReactNode }) {
  return (
    <View style={styles.card}>
      <AppText role="formLabel">{props.title}</AppText>
      {props.children}
    </View>
  )
}

/**
 * GalleryStage cancels this horizontal padding with a negative margin of the same Spacing.lg, so
 * the two must change together.
 */
const styles = StyleSheet.create({
  card: {
    padding: Spacing.lg,
    gap: Spacing.md,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
  },
})

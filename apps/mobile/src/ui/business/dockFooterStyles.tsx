import { StyleSheet } from 'react-native'
import { Colors, Radius, Spacing } from '../tokens'

/** What all footers docked at the bottom of a screen share. */
export const dockFooterStyles = StyleSheet.create({
  dockSurface: {
    paddingTop: Spacing.sm,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.border.light,
    backgroundColor: Colors.background.primary,
  },
  dockPrimaryButton: { borderRadius: Radius.item },
})

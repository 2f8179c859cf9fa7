/** The measures that the pieces of the home share. */

import { Colors, Radius, Spacing } from '../../ui/tokens'

export const homeStyles = {
  content: { flexGrow: 1, padding: 12, gap: Spacing.md },
  bottom: { height: 16 },
  largeActions: { flexDirection: 'row', gap: Spacing.sm },
  menuRow: { flexDirection: 'row', flexWrap: 'wrap' },
  menuCard: {
    minHeight: 76,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.xs,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.item,
  },
  menuIcon: {
    width: 32,
    height: 32,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 16,
    backgroundColor: Colors.background.primary,
  },
} as const

export const homeHeaderStyles = {
  // Both sides are equally wide, so that the shop between them stands in the middle.
  side: { minWidth: 88, flexDirection: 'row', alignItems: 'flex-end', gap: Spacing.xs },
  rightSide: { justifyContent: 'flex-end' },
  action: { minWidth: 40, alignItems: 'center', gap: Spacing.xxs },
  actionIcon: { width: 24, height: 24, alignItems: 'center', justifyContent: 'center' },
  actionLabel: { color: Colors.primary.main },
} as const

/** The measures of every row of a settings screen. */

import { Colors, Radius, Spacing } from '../../ui/tokens'

export const settingsRowStyles = {
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
  },
  icon: { width: 32, alignItems: 'center', marginRight: Spacing.md },
  words: { flex: 1, minWidth: 0, gap: Spacing.xxs, marginRight: Spacing.md },
  description: { color: Colors.text.secondary },
} as const

export const formPageStyle = { gap: Spacing.lg, padding: Spacing.lg } as const

/** Such a page keeps its cards apart itself. */
export const formCardStyle = { marginHorizontal: 0, marginBottom: 0 } as const

/** On the grey page a field without a ground would look like a text. */
export const searchStyle = {
  minHeight: 44,
  borderRadius: Radius.item,
  backgroundColor: Colors.background.primary,
} as const

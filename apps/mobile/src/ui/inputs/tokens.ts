import { Radius, Spacing } from '../tokens'

/** The measures that all inputs share. */
export const INPUT_FIELD_TOKENS = {
  formGap: Spacing.md,
  dialogGap: Spacing.lg,
  labelGap: Spacing.sm,
  helperGap: Spacing.xs,
  minHeight: 44,
  compactHeight: 40,
  formRadius: Radius.item,
  dialogRadius: Radius.item,
  searchRadius: Radius.item,
  horizontalPadding: Spacing.md,
  // The bar around a search field; the field itself has the compact height.
  searchShellHeight: 52,
  searchShellPaddingX: Spacing.sm,
  searchShellPaddingY: Spacing.xs,
  searchShellGap: Spacing.sm,
  searchActionSize: 44,
} as const

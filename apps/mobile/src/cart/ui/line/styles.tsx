/** What a product's line looks like wherever one is shown. Sizes are those of a phone; controls grow with their density. */

import { StyleSheet, type TextStyle } from 'react-native'
import { Colors, Radius, Shadows, Spacing } from '../../../ui/tokens'

/**
 * Shared by the header's sides, the content on its four sides and the sides of the refinement
 * panel, so that the code above and the picture below begin at the same distance from the border.
 * `sizeSection` takes it back with a negative margin: 10 of padding and -10 of margin leave 0,
 * which is how the sizes come to touch the panel's edges. A panel padding written as a number of
 * its own would break that sum, and the sizes would stop short or stick out.
 */
const PANEL_PADDING = 10
/**
 * Stands between the parts of the price formula and again on either side of the text in
 * `priceInput`, so a typed price keeps the same distance from its border as the parts keep from
 * one another. It costs width in a narrow line: an input that fills a price box 60 wide has 60 - 2
 * for the borders - 8 for the padding = 50 left for its digits.
 */
const FORMULA_GAP = 4
/** Each button gets half of it on either side, which makes it as wide as a thumb. */
export const CATALOG_ACTIONS_GAP = 14

/**
 * Entries for a state, such as those ending in Selected or Focused, hold only what differs and
 * must follow their base in a style array, where the later one wins. Some numbers hang together.
 * The highlighted border is 2 instead of 1, so each margin gives up 1, and the top, which has
 * none, goes to -1. A radius of 15 is half of a height of 30, and 16 half of 32, which makes the
 * ends round. Five attribute chips of 18.4% take 92% of a row and leave 8% for four gaps; a sixth
 * would need 110.4% and wraps.
 */
export const unifiedStyles = StyleSheet.create({
  container: {
    marginHorizontal: Spacing.sm,
    marginBottom: Spacing.sm,
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: 10,
    backgroundColor: Colors.background.primary,
    overflow: 'hidden',
    ...Shadows.subtle,
  },
  // The wider border grows outwards: nothing in the line moves.
  containerHighlighted: {
    marginTop: -1,
    marginHorizontal: Spacing.sm - 1,
    marginBottom: Spacing.sm - 1,
    borderWidth: 2,
    borderColor: Colors.voiceFab.main,
  },
  /** The line that somebody was led to. */
  containerLocateHighlighted: { borderWidth: 2, borderColor: Colors.error.main },

  header: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: Spacing.sm,
    paddingHorizontal: PANEL_PADDING,
    paddingTop: Spacing.sm,
    // Its buttons take touches a little below it.
    zIndex: 1,
  },
  headerLeft: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
  },
  headerRight: { flexDirection: 'row', alignItems: 'center', gap: Spacing.lg },
  productCode: { flexShrink: 1, fontWeight: '600' },
  productCodeDraftLink: { color: Colors.primary.main },
  inventoryText: { color: Colors.text.secondary, fontWeight: '500' },
  inventoryLow: { color: Colors.warning.main, fontWeight: '600' },
  inventoryZero: { color: Colors.error.main, fontWeight: '600' },
  deleteButton: {
    width: 30,
    height: 30,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.round,
    backgroundColor: Colors.error.light,
  },

  content: { flexDirection: 'row', padding: PANEL_PADDING },
  imageContainer: { marginRight: 6 },
  contentInfo: { flex: 1, minWidth: 0, gap: 6 },

  formulaInlineGroup: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: FORMULA_GAP,
    flexShrink: 1,
    minWidth: 0,
  },
  currencySymbol: { color: Colors.text.tertiary, fontWeight: '500' },
  priceText: { color: Colors.text.primary, fontWeight: '600' },
  qtyValueBox: {
    minWidth: 32,
    height: 30,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: 6,
    backgroundColor: Colors.background.primary,
  },
  qtyControlFocused: {
    borderColor: Colors.primary.main,
    backgroundColor: Colors.background.primary,
  },
  qtyInput: { textAlign: 'center', fontWeight: '600' },
  priceBox: {
    height: 30,
    minWidth: 0,
    maxWidth: '100%',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: 6,
    backgroundColor: Colors.background.primary,
  },
  priceBoxFocused: { borderColor: Colors.primary.main },
  priceInput: { paddingHorizontal: FORMULA_GAP, textAlign: 'center', fontWeight: '600' },
  subtotalText: { color: Colors.primary.main, fontWeight: '800' },
  subtotalTextStacked: {
    flexShrink: 1,
    color: Colors.primary.main,
    fontWeight: '800',
    includeFontPadding: true,
    textAlignVertical: 'center',
  },

  specModeSegment: {
    flexDirection: 'row',
    borderWidth: 1,
    borderColor: Colors.primary.main,
    borderRadius: 6,
  },
  specModeHalf: { paddingHorizontal: Spacing.sm, paddingVertical: Spacing.xxs },
  // Within the border's corners. Clipping instead would cut off what a thumb may miss by.
  specModeLeft: { borderTopLeftRadius: 5, borderBottomLeftRadius: 5 },
  specModeRight: { borderTopRightRadius: 5, borderBottomRightRadius: 5 },
  specModeHalfSelected: { backgroundColor: Colors.primary.main },
  specModeText: { color: Colors.primary.main },
  specModeTextSelected: { color: Colors.background.primary },

  refinementPanel: {
    paddingHorizontal: PANEL_PADDING,
    paddingVertical: Spacing.sm,
    borderTopWidth: 1,
    borderTopColor: Colors.border.light,
    backgroundColor: Colors.background.tertiary,
  },
  refinementPanelForm: { padding: 0, borderTopWidth: 0, backgroundColor: 'transparent' },
  /** Reaches the edges of the panel. */
  sizeSection: { marginHorizontal: -PANEL_PADDING },
  sizeSectionForm: { marginHorizontal: 0 },

  catalogActionsRow: { flexDirection: 'row', alignItems: 'center', gap: CATALOG_ACTIONS_GAP },
  catalogActionsAxisLabel: { color: Colors.text.secondary },
  attributeActionBtn: {
    width: 30,
    height: 30,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: Colors.primary.main,
    borderRadius: 15,
    backgroundColor: Colors.background.primary,
  },
  attributeActionBtnDisabled: { borderColor: Colors.interactive.disabled, opacity: 0.55 },

  colorChip: {
    height: 30,
    justifyContent: 'center',
    paddingHorizontal: Spacing.md,
    borderWidth: 1,
    borderColor: Colors.border.main,
    borderRadius: 15,
    backgroundColor: Colors.background.primary,
  },
  colorChipSelected: { borderColor: Colors.primary.main, backgroundColor: Colors.primary.main },
  colorChipQtyBadge: {
    position: 'absolute',
    top: -6,
    right: -6,
    minWidth: 16,
    alignItems: 'center',
    paddingHorizontal: Spacing.xs,
    borderRadius: Radius.round,
    backgroundColor: Colors.error.main,
  },
  addColorButton: {
    width: 32,
    height: 32,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: Colors.primary.main,
    borderRadius: 16,
  },

  attributePickerContainer: {
    gap: Spacing.sm,
    padding: Spacing.md,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
    ...Shadows.card,
  },
  attributePickerGrid: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.sm },
  attributeChip: {
    width: '18.4%',
    height: 32,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: Radius.medium,
  },
  attributeChipSelected: { borderColor: Colors.primary.main, backgroundColor: Colors.primary.main },
  attributeSectionTitle: { color: Colors.text.tertiary, textTransform: 'uppercase' },
  attributeInputWrapper: { height: 40 },
  actionButton: {
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.medium,
  },

  splitSkuCalcRows: { gap: Spacing.xs },
  splitSkuCalcRow: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  splitSkuLabel: { flex: 1, minWidth: 40 },
  splitSkuCalcFormula: { flexShrink: 0 },
})

/** Of a line's amount, which gets more height where it stands below the price. */
export function buildCartFormulaSubtotalTextStyle(fontSize: number, stacked: boolean): TextStyle {
  // The size is written after the spread, so it wins over whatever the shared entry may come to
  // hold. Stacked, the line height is 1.55 times the font size, rounded up to whole units so that
  // it never falls below that share: 16 gives 24.8 and thus 25, 18 gives 27.9 and thus 28. Beside
  // the price no line height is set, and the platform takes the font's own. Both branches copy the
  // shared entry instead of changing it, since other texts use it too. Each call returns a new
  // object, so a caller that compares styles by identity has to keep the result.
  return stacked
    ? {
        ...unifiedStyles.subtotalTextStacked,
        fontSize,
        lineHeight: Math.ceil(fontSize * 1.55),
      }
    : { ...unifiedStyles.subtotalText, fontSize }
}

/*
 * Draws what both lists of sizes have in common: a row that opens with the name of a size and
 * takes its further cells as children, and the heading above the names. Stock is shown beside the
 * name if the source wants it, and its text depends on the user's permission and on whether the
 * stock is known. The styles of row and name are exported so that headings and rows share gaps and
 * widths.
 */
import { type SkuBreakdownSize, specAxisNoun } from '@corvane/shared/catalog'
import { SENSITIVE_INVENTORY_VIEW_PERMISSION } from '@corvane/shared/records'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { usePermission } from '../../../services/rights/rights'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { SIZE_PANEL_LAYOUT_BASELINES } from '../../../ui/density/tables'
import { useSizePanelLayoutTokens } from '../../../ui/density/useDensityTokens'
import { Colors, Spacing } from '../../../ui/tokens'
import { resolveMatrixSizeInventoryHint } from './inputs'
import { SIZE_PANEL_TABLE_COLUMN_GAP, SIZE_PANEL_TABLE_FLEX } from './sizePanelModel'
import type { SkuRefinementSource } from './source'

export interface SizeRowProps {
  /**
   * Asked here just whether stock is shown and known; the figures come from the size.
   */
  readonly source: SkuRefinementSource
  readonly size: SkuBreakdownSize
  readonly isSelected: boolean
  readonly onSelect: () => void
  /** The cells after the name. */
  readonly children: ReactNode
}

/** A size with what is left of it. A tap on its name selects it, to be removed or renamed. */
export function SizeRow({ source, size, isSelected, onSelect, children }: SizeRowProps) {
  const { rowMinHeight } = useSizePanelLayoutTokens()
  // A minimum and not a height, because a name may take two lines.
  const minHeight = rowMinHeight ?? SIZE_PANEL_LAYOUT_BASELINES.rowMinHeight
  return (
    <View style={[tableStyles.row, styles.row, { minHeight }, isSelected && styles.selected]}>
      <TouchArea
        hitSlop={{ top: PADDING, bottom: PADDING }}
        accessibilityLabel={`选择${size.sizeName}`}
        aria-pressed={isSelected}
        onPress={onSelect}
        style={[tableStyles.name, styles.name]}
      >
        <AppText
          role="body"
          numberOfLines={2}
          style={[styles.text, size.quantity > 0 && styles.filled]}
        >
          {size.sizeName}
        </AppText>
        {source.showsStock && (
          <StockHint inventory={size.inventory} isKnown={source.isStockKnown} />
        )}
      </TouchArea>
      {children}
    </View>
  )
}

/**
 * A component of its own, so the permission is looked up only in rows that show stock. Unknown
 * stock and a missing permission are both left to resolveMatrixSizeInventoryHint, which also
 * decides whether the text is marked as negative.
 */
function StockHint(props: { readonly inventory: number; readonly isKnown: boolean }) {
  const canViewQuantity = usePermission(SENSITIVE_INVENTORY_VIEW_PERMISSION)
  const { text, isNegative } = resolveMatrixSizeInventoryHint(props.inventory, {
    canAccuratelyCalculate: props.isKnown,
    canViewQuantity,
  })
  return (
    <AppText role="meta" numberOfLines={1} style={[styles.stock, isNegative && styles.negative]}>
      {text}
    </AppText>
  )
}

/**
 * The flag must be the one the rows go by, or the heading would announce stock that no row shows.
 */
export function SizeNameHeader({ showsStock }: { readonly showsStock: boolean }) {
  const noun = specAxisNoun(useSpecAxisLabels(), 'size')
  return (
    <AppText role="meta" style={[tableStyles.name, styles.stock]}>
      {showsStock ? `${noun}(库存)` : noun}
    </AppText>
  )
}

/**
 * Serves as the padding of the row and as the touch reach of the name, which thereby covers the
 * row up to its edges. Were the reach smaller, taps near the edge would select nothing.
 */
const PADDING = 6

/** Of the headings, too. */
export const tableStyles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SIZE_PANEL_TABLE_COLUMN_GAP,
    paddingHorizontal: Spacing.sm,
  },
  // Their fields take touches above and below them.
  headings: { paddingVertical: 9, zIndex: 1 },
  name: { flex: SIZE_PANEL_TABLE_FLEX.name, minWidth: 0 },
})

const styles = StyleSheet.create({
  // The fields of neighbouring rows take touches beyond their edges, but not from each other.
  row: { paddingVertical: PADDING, overflow: 'hidden' },
  selected: { backgroundColor: Colors.primary.light },
  name: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'stretch',
    gap: Spacing.xs,
  },
  text: { flexShrink: 1, color: Colors.text.secondary },
  filled: { color: Colors.text.primary, fontWeight: '600' },
  stock: { flexShrink: 0, color: Colors.text.tertiary },
  negative: { color: Colors.danger, fontWeight: '700' },
})

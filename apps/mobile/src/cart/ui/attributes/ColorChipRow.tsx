/*
 * Shows the colours of a line as a group of chips of which one can be chosen, each with its total
 * in a badge. The choice is held by the caller: a press only reports the colour's id, and the chip
 * changes when selectedColorId comes back.
 */
import {
  formatScreenQty,
  type SkuBreakdown,
  specAxisValueDisplayName,
} from '@corvane/shared/catalog'
import { StyleSheet, View } from 'react-native'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useSettingsChromeMetrics } from '../../../ui/density/useDensityTokens'
import { Colors, Spacing } from '../../../ui/tokens'
import { unifiedStyles } from '../line/styles'

export interface ColorChipRowProps {
  readonly colors: SkuBreakdown
  /**
   * With null, or an id that isn't among the colours, no chip is marked.
   */
  readonly selectedColorId: string | null
  readonly onSelect: (colorId: string) => void
}

/** The colours of a line with how many there are of each. The sizes of the chosen one stand below. */
export function ColorChipRow({ colors, selectedColorId, onSelect }: ColorChipRowProps) {
  const labels = useSpecAxisLabels()
  // Chips take the height of the round action buttons, so both follow the density setting
  // together.
  const { attributeActionBtnSize: height } = useSettingsChromeMetrics()
  return (
    <View role="radiogroup" style={styles.row}>
      {colors.map(({ colorId, colorName, colorTotalQty }) => {
        const isSelected = colorId === selectedColorId
        // The touch area grows only up and down: left and right are set to 0 after the spread, so
        // that it doesn't reach over the chip beside it. The minimum width keeps a name of one
        // character easy to hit, and half the height as radius rounds the ends. A total of 0 gets
        // no badge.
        return (
          <TouchArea
            key={colorId}
            accessibilityRole="radio"
            aria-checked={isSelected}
            hitSlop={{ ...thumbSlop(height), left: 0, right: 0 }}
            onPress={() => onSelect(colorId)}
            style={[
              unifiedStyles.colorChip,
              { height, minWidth: 44, borderRadius: height / 2 },
              isSelected && unifiedStyles.colorChipSelected,
            ]}
          >
            <AppText role="body" style={[styles.name, isSelected && styles.selectedName]}>
              {specAxisValueDisplayName(labels, 'color', colorName)}
            </AppText>
            {colorTotalQty > 0 && (
              <View style={unifiedStyles.colorChipQtyBadge}>
                <AppText role="meta" style={styles.total}>
                  {formatScreenQty(colorTotalQty)}
                </AppText>
              </View>
            )}
          </TouchArea>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: Spacing.md, rowGap: 14, paddingTop: 6 },
  name: { textAlign: 'center' },
  selectedName: { color: Colors.text.onPrimary },
  total: { color: Colors.text.onPrimary, fontWeight: '600' },
})

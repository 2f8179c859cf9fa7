/*
 * Lists the lines of a row's breakdown, each with a price field of its own, and reports a
 * corrected price to the caller. The lines are not changed here; a new price shows once the caller
 * passes down changed rows.
 */
import { formatVisibleSkuSpecText } from '@corvane/shared/catalog'
import { type OcrSkuBreakdownLine, PRICE_DECIMAL } from '@corvane/shared/recognition'
import { StyleSheet, View } from 'react-native'
import { usePermission } from '../../services/rights/rights'
import { useSpecAxisLabels } from '../../services/settings/specAxisLabels'
import { AppText } from '../../ui/AppText'
import { Colors, Spacing } from '../../ui/tokens'
import { CommittedField } from './CommittedField'
import { takeTypedPrice } from './typedPrice'

interface SkuAllocationPriceRowsProps {
  readonly rows: readonly OcrSkuBreakdownLine[]
  /**
   * Receives the whole line with its new price, so the caller can find it by colour and size.
   */
  readonly onSkuUnitPriceChange: (
    cell: OcrSkuBreakdownLine & { readonly unitPrice: number },
  ) => void
}

/** What each colour and size costs, where they don't all cost the same. */
export function SkuAllocationPriceRows({
  rows,
  onSkuUnitPriceChange,
}: SkuAllocationPriceRowsProps) {
  const labels = useSpecAxisLabels()
  // Without this permission the prices remain in view but can't be edited.
  const mayEdit = usePermission('sensitive.price.purchase')
  return (
    <View style={styles.rows}>
      {rows.map((row) => {
        // A line without a visible spec text still needs a name, for it also becomes part of the
        // field's label.
        const spec = formatVisibleSkuSpecText(row, { labels }) ?? '规格'
        return (
          <View key={`${row.colorName}/${row.sizeName}`} style={styles.row}>
            <AppText role="body" numberOfLines={1} style={styles.spec}>
              {spec}
            </AppText>
            <CommittedField
              isBesideOthers
              label={`${spec} 单价`}
              shown={row.unitPrice === undefined ? '' : String(row.unitPrice)}
              keyboardType="decimal-pad"
              voicePurposeId={PRICE_DECIMAL}
              editable={mayEdit}
              error={row.unitPrice === undefined}
              onCommit={(text) => {
                const unitPrice = takeTypedPrice(text)
                // Text that yields no price is dropped, and the line keeps its former value. One
                // without a price stays marked as an error until a usable one is typed.
                if (unitPrice !== undefined) onSkuUnitPriceChange({ ...row, unitPrice })
              }}
            />
          </View>
        )
      })}
      <AppText role="meta" style={styles.note}>
        下一步中可调整数量
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  rows: { gap: Spacing.md },
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  spec: { flex: 1 },
  note: { color: Colors.text.tertiary },
})

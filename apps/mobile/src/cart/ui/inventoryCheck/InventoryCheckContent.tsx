import {
  formatCountedGlossMultiline,
  formatCountedTextParts,
  formatScreenQty,
} from '@corvane/shared/catalog'
import {
  formatSensitiveInventory,
  SENSITIVE_INVENTORY_VIEW_PERMISSION,
} from '@corvane/shared/records'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { usePermission } from '../../../services/rights/rights'
import { AppText } from '../../../ui/AppText'
import { INVENTORY_CHECK_LAYOUT_BASELINES } from '../../../ui/density/tables'
import {
  useChromeSize,
  useInventoryCheckFontCaps,
  useInventoryCheckLayoutTokens,
} from '../../../ui/density/useDensityTokens'
import { FittingText } from '../../../ui/text/FittingText'
import { fitFontSize } from '../../../ui/text/fitting'
import { Colors, Radius, Spacing } from '../../../ui/tokens'
import { useProductItemContext } from '../line/LineProvider'
import { LineQuantityStepper, LineQuantityUnit } from '../line/LineQuantity'
import type { LineEditors } from '../line/useLineEditors'
import { resolveInventoryCheckDiffColor, resolveInventoryCheckLineFromCart } from './metrics'

const METRIC_WIDTH = 60
const METRIC_TEXT_OVERHEAD = 10
const INPUT_WIDTH = 56

/** What the books say, what was counted, and how they differ. */
export function InventoryCheckContent({ editors }: { readonly editors: LineEditors }) {
  const { data, config } = useProductItemContext()
  const maySee = usePermission(SENSITIVE_INVENTORY_VIEW_PERMISSION)
  const { pack, quantity } = editors
  const { book, diffStr, tone } = resolveInventoryCheckLineFromCart({
    bookBase: data.inventory,
    effectiveQuantity: quantity.effectiveQuantity,
    packCtx: pack,
  })
  const { gloss } = formatCountedTextParts(data.inventory ?? 0, data)
  const show = (figure: string) => formatSensitiveInventory(figure, maySee)
  return (
    <View style={styles.row}>
      <Metric label="账面" text={show(formatScreenQty(book))}>
        {gloss && maySee && !pack.isPackPrice && (
          <AppText role="meta" style={styles.gloss}>
            {formatCountedGlossMultiline(gloss)}
          </AppText>
        )}
      </Metric>
      <View style={styles.actual}>
        <View style={styles.actualLabel}>
          <AppText role="label" style={styles.label}>
            {config.quantityLabel || '实际'}
          </AppText>
          <LineQuantityUnit editors={editors} />
        </View>
        <CountedQuantity editors={editors} />
      </View>
      <Metric
        label="差异"
        text={show(diffStr)}
        color={maySee ? resolveInventoryCheckDiffColor(tone) : undefined}
      />
    </View>
  )
}

function CountedQuantity({ editors }: { readonly editors: LineEditors }) {
  const { valueMax, valueMin } = useInventoryCheckFontCaps()
  const width = useChromeSize(INPUT_WIDTH)
  const textWidth = editors.quantity.quantityText.length * valueMax * DIGIT_WIDTH
  const controlHeight = useControlHeight()
  return (
    <View style={[styles.counted, { height: controlHeight }]}>
      <LineQuantityStepper
        editors={editors}
        inputWidth={width}
        controlHeight={controlHeight}
        fontSize={fitFontSize(
          { maxFont: valueMax, minFont: valueMin, fixedOverhead: 4 },
          { containerWidth: width, textWidth },
        )}
      />
    </View>
  )
}

function Metric(props: {
  readonly label: string
  readonly text: string
  readonly color?: string | undefined
  readonly children?: ReactNode
}) {
  const { label, text, color = Colors.text.primary, children } = props
  const { valueMax, valueMin } = useInventoryCheckFontCaps()
  const box = { width: useChromeSize(METRIC_WIDTH), height: useControlHeight() }
  return (
    <View style={styles.metric}>
      <AppText role="label" style={styles.label}>
        {label}
      </AppText>
      <FittingText
        maxFontSize={valueMax}
        minFontSize={valueMin}
        fixedOverhead={METRIC_TEXT_OVERHEAD}
        adjustsFontSizeToFit
        containerStyle={[styles.box, box]}
        style={[styles.value, { color }]}
      >
        {text}
      </FittingText>
      {children}
    </View>
  )
}

function useControlHeight(): number {
  const { controlHeight } = useInventoryCheckLayoutTokens()
  return controlHeight ?? INVENTORY_CHECK_LAYOUT_BASELINES.controlHeight
}

/** To its size. */
const DIGIT_WIDTH = 0.6

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: 6 },
  metric: { flexShrink: 0, alignItems: 'center', gap: Spacing.xs },
  actual: { flex: 1, alignItems: 'center', gap: Spacing.xs },
  actualLabel: { flexDirection: 'row' },
  counted: { justifyContent: 'center' },
  label: { color: Colors.text.tertiary },
  box: {
    flexGrow: 0,
    flexShrink: 0,
    flexBasis: 'auto',
    paddingHorizontal: Spacing.xs,
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: Radius.small,
    backgroundColor: Colors.background.tertiary,
  },
  value: { fontWeight: '600', textAlign: 'center' },
  gloss: { color: Colors.text.tertiary, textAlign: 'center' },
})

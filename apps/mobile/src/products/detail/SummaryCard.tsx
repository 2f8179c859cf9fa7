/*
 * Shows retail price, cost, net sales and stock in four equal columns. SummaryCard turns the
 * prices into text and checks the permissions, and the small components below it only lay out what
 * they are given. Price splits a range over two lines, Count adds a gloss under a quantity, and
 * both end in Value, which fits the text to the column. Prices and quantities share one pack
 * setting, which is the empty one when the caller gives none.
 */
import {
  EMPTY_READ_PACK,
  formatCountedGlossMultiline,
  formatCountedTextParts,
  formatPricedText,
  type PackFields,
} from '@corvane/shared/catalog'
import type { PriceSummary } from '@corvane/shared/money'
import { formatSensitiveInventory, HIDDEN_AMOUNT } from '@corvane/shared/records'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { buildSummaryPriceDisplay } from '../../cart/pricing/searchLabels'
import { reportMetricLabels } from '../../queries/reports/metricLabels'
import { usePermission } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { useChromeSize, useScaledCompactFontPair } from '../../ui/density/useDensityTokens'
import { FittingText } from '../../ui/text/FittingText'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'
import { Typography } from '../../ui/typography'
import { splitSummaryPriceRange } from './priceTexts'

export interface SummaryCardProps {
  /**
   * The product's own price, used where there is no summary over its SKUs.
   */
  readonly retailPrice: number | null | undefined
  readonly costPrice: number | null | undefined
  /**
   * The span of prices over the SKUs, which comes before the single price when it is there.
   */
  readonly retailPriceSummary: PriceSummary | undefined
  readonly costPriceSummary: PriceSummary | undefined
  /** Both undefined until they have been read. */
  readonly totalCumulativeSales: number | undefined
  readonly totalInventory: number | undefined
  readonly readPack?: PackFields | undefined
}

/** What a product costs, sells and has left, side by side. */
export function SummaryCard({
  retailPrice,
  costPrice,
  retailPriceSummary,
  costPriceSummary,
  totalCumulativeSales,
  totalInventory,
  readPack: pack = EMPTY_READ_PACK,
}: SummaryCardProps) {
  const canViewCost = usePermission('sensitive.price.purchase')
  const canViewStock = usePermission('sensitive.inventory.view')
  // The result is finished text, such as "¥100-120" for a summary from 100 to 120. A missing
  // single price counts as 0.
  const retail = buildSummaryPriceDisplay(retailPriceSummary, retailPrice ?? 0, pack)
  const cost = buildSummaryPriceDisplay(costPriceSummary, costPrice ?? 0, pack)
  // Without the right to see them, cost and stock never reach Price or Count. The masked text
  // takes their place in the same column, so the layout stays the same.
  return (
    <View style={styles.card}>
      <Column label="售价">
        <Price text={retail} pack={pack} color={Colors.primary.main} />
      </Column>
      <Column label="进价">
        {canViewCost ? <Price text={cost} pack={pack} /> : <Value text={HIDDEN_AMOUNT} />}
      </Column>
      <Column label={reportMetricLabels.cumulativeNetSalesQuantity}>
        <Count quantity={totalCumulativeSales} pack={pack} />
      </Column>
      <Column label="库存" isLast>
        {canViewStock ? (
          <Count quantity={totalInventory} pack={pack} />
        ) : (
          <Value text={formatSensitiveInventory(totalInventory, false)} />
        )}
      </Column>
    </View>
  )
}

function Column({
  label,
  isLast = false,
  children,
}: {
  readonly label: string
  /**
   * Leaves out the line on the right, which would otherwise stand at the edge of the card.
   */
  readonly isLast?: boolean
  readonly children: ReactNode
}) {
  // The label box has the same height whether its text takes one line or two, so the values of all
  // columns start level.
  return (
    <View style={[styles.column, !isLast && styles.divided]}>
      <View style={[styles.label, { height: useChromeSize(36) }]}>
        <AppText
          role="label"
          numberOfLines={2}
          adjustsFontSizeToFit
          minimumFontScale={0.85}
          style={styles.labelText}
        >
          {label}
        </AppText>
      </View>
      <View style={styles.value}>{children}</View>
    </View>
  )
}

function Price({
  text,
  pack,
  color,
}: {
  readonly text: string
  readonly pack: PackFields
  readonly color?: string
}) {
  // Price works on the text and not on numbers: "¥100-120" becomes "¥100-" above "120", while
  // "¥100" gives no range and stays on one line.
  const range = splitSummaryPriceRange(text)
  if (!range) return <Value text={formatPricedText(text, pack)} color={color} />
  // Only the lower line is formatted with the pack, so whatever that adds appears once, after the
  // whole range.
  return (
    <>
      <Value text={range.top} color={color} />
      <Value text={formatPricedText(range.bottom, pack)} color={color} />
    </>
  )
}

function Count({
  quantity,
  pack,
}: {
  readonly quantity: number | undefined
  readonly pack: PackFields
}) {
  // Undefined means not read yet and shows dashes. A quantity of 0 is a real answer and goes on to
  // be formatted.
  if (quantity === undefined) return <Value text="--" />
  // The gloss is broken into lines here, as the column is narrower than a row of the SKU list.
  const { primary, gloss } = formatCountedTextParts(quantity, pack)
  return (
    <>
      <Value text={primary} />
      {gloss && (
        <AppText role="meta" style={styles.gloss}>
          {formatCountedGlossMultiline(gloss)}
        </AppText>
      )}
    </>
  )
}

/** One line as large as its column allows. */
function Value({
  text,
  color = Colors.text.primary,
}: {
  readonly text: string
  /**
   * May be passed on as undefined, as Price does for the cost; the default colour applies then
   * too.
   */
  readonly color?: string | undefined
}) {
  // The text shrinks between these two sizes, both scaled with the display density; 11 is the
  // lower one before scaling.
  const { max, min } = useScaledCompactFontPair(Typography.amountMedium.fontSize, 11)
  return (
    <FittingText
      maxFontSize={max}
      minFontSize={min}
      style={[Typography.amountMedium, styles.valueText, { color }]}
      containerStyle={styles.valueBox}
    >
      {text}
    </FittingText>
  )
}

/**
 * Columns share the width equally and may shrink below their content, which leaves the fitting to
 * Value. The value box stretches across the column to give it a width to fit into.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    marginHorizontal: Spacing.lg,
    marginBottom: Spacing.md,
    paddingVertical: Spacing.md,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
    ...Shadows.subtle,
  },
  column: { flex: 1, minWidth: 0, gap: Spacing.sm, paddingHorizontal: Spacing.xs },
  divided: {
    borderRightWidth: StyleSheet.hairlineWidth,
    borderRightColor: Colors.border.light,
  },
  label: { justifyContent: 'center' },
  labelText: { color: Colors.text.secondary, textAlign: 'center' },
  value: { minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  valueBox: { alignSelf: 'stretch' },
  valueText: { textAlign: 'center' },
  gloss: { color: Colors.text.tertiary, textAlign: 'center' },
})

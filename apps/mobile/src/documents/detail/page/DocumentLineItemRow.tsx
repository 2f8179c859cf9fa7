/*
 * Lays out a product line in two rows: the picture, the name, the spec and a trailing element
 * above, and a wrapping row of figures below. The row itself knows nothing of quantities or
 * prices. Callers fill its slots with the two text components exported here, one for labelled
 * figures and one for the amount. Both get a largest and a smallest font size from the same hook
 * and leave the choice between them to FittingText.
 */
import {
  buildProductPrimaryDisplay,
  formatVisibleSkuSpecText,
  isDefaultSkuByFields,
} from '@corvane/shared/catalog'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { ImageFields } from '../../../queries/products/images'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { AppText } from '../../../ui/AppText'
import { useScaledCompactFontPair } from '../../../ui/density/useDensityTokens'
import { ProductThumbnail } from '../../../ui/ProductThumbnail'
import { FittingText } from '../../../ui/text/FittingText'
import { Colors, Spacing } from '../../../ui/tokens'

/**
 * The code and the SKU may be left out altogether, but colour and size must be given, if need be
 * as null, so that a caller can't forget them unnoticed.
 */
export interface LineProduct {
  readonly productCode?: string | null | undefined
  readonly sku?: string | null | undefined
  readonly colorName: string | null
  readonly sizeName: string | null
}

export interface DocumentLineItemRowProps {
  readonly product: LineProduct
  /** The picture of its product. */
  readonly image: ImageFields | undefined
  /** At the right of the name. */
  readonly trailing?: ReactNode
  /** The figures below. */
  readonly children: ReactNode
}

/** One line of a document: its goods, and what they came to. */
export function DocumentLineItemRow({
  product,
  image,
  trailing,
  children,
}: DocumentLineItemRowProps) {
  const labels = useSpecAxisLabels()
  const { colorName, sizeName } = product
  // A default SKU leaves the spec undefined, and the name then stands alone in its column. The
  // check and the name get the whole product, the formatter just the colour and size, with the
  // labels from the hook.
  const spec = isDefaultSkuByFields(product)
    ? undefined
    : formatVisibleSkuSpecText({ colorName, sizeName }, { labels })
  return (
    <View testID="document-line" style={styles.line}>
      <View style={styles.goods}>
        <ProductThumbnail {...image} />
        <View style={styles.names}>
          <AppText role="title" style={styles.title}>
            {buildProductPrimaryDisplay(product)}
          </AppText>
          {spec && (
            <AppText role="body" style={styles.spec}>
              {spec}
            </AppText>
          )}
        </View>
        {trailing}
      </View>
      <View style={styles.figures}>{children}</View>
    </View>
  )
}

export interface DocumentLineMetricTextProps {
  readonly label: string
  readonly value: string
  readonly color?: string | undefined
}

/**
 * Label and value are joined into one string, as in "数量: 3", so they shrink and wrap together. The
 * colour comes last in the style list and so wins over the shared style.
 */
export function DocumentLineMetricText({
  label,
  value,
  color = Colors.text.secondary,
}: DocumentLineMetricTextProps) {
  const fonts = useScaledCompactFontPair(13, 10)
  return (
    <FittingText
      maxFontSize={fonts.max}
      minFontSize={fonts.min}
      allowWrapOnTruncation
      containerStyle={styles.figure}
      style={[styles.figureText, { color }]}
    >
      {`${label}: ${value}`}
    </FittingText>
  )
}

/**
 * Takes a finished string: formatting and hiding an amount are up to the caller. The style caps it
 * at 48% of the row, so a long amount can't push out the name.
 */
export function DocumentLineAmountText({ children }: { readonly children: string }) {
  const fonts = useScaledCompactFontPair(16, 11)
  return (
    <FittingText
      hugsText
      maxFontSize={fonts.max}
      minFontSize={fonts.min}
      allowWrapOnTruncation
      containerStyle={styles.amount}
      style={styles.amountText}
    >
      {children}
    </FittingText>
  )
}

/**
 * The names column takes the width that the picture and the trailing element leave. Tabular digits
 * are equally wide, which keeps figures in line from one row to the next, and the minimum width of
 * 72 keeps short figures apart.
 */
const styles = StyleSheet.create({
  line: { gap: Spacing.sm, paddingHorizontal: Spacing.lg, paddingVertical: Spacing.md },
  goods: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  names: { flex: 1, minWidth: 0, gap: Spacing.xs },
  title: { fontWeight: '600' },
  spec: { color: Colors.text.tertiary },
  amount: { maxWidth: '48%', marginLeft: Spacing.xxs },
  amountText: { fontWeight: '700', fontVariant: ['tabular-nums'], textAlign: 'right' },
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.lg, rowGap: Spacing.xs },
  figure: { minWidth: 72 },
  figureText: { fontVariant: ['tabular-nums'] },
})

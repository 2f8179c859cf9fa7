import type { PriceSummary } from '@corvane/shared/money'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { memo, useEffect } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import Animated, {
  interpolateColor,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated'
import { formatProductSearchPriceLabel } from '../../cart/pricing/searchLabels'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { AppText } from '../../ui/AppText'
import { useIsSplitPane } from '../../ui/density/ContentDensityProvider'
import { MASTER_DETAIL_MASTER_WIDTH } from '../../ui/density/density'
import { useLayoutDimensions } from '../../ui/density/LayoutProvider'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { AppIcon } from '../../ui/icons/AppIcon'
import { ProductThumbnail } from '../../ui/ProductThumbnail'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'
import {
  describeStock,
  describeStockInPacks,
  formatProductSpecLabel,
  type ProductListInventoryRow,
  type StockFigure,
  type StockFigureRights,
} from './rowTexts'
import { useProductListInventoryRow } from './stockRows'

export interface ProductListItemProps extends Partial<StockFigureRights> {
  readonly product: SearchProduct
  readonly retailPriceSummary?: PriceSummary | undefined
  /** In place of what the list knows of its stock. */
  readonly inventoryRow?: ProductListInventoryRow | undefined
  readonly onPress: (productBusinessId: string) => void
  /** A tap chooses the product. */
  readonly selectable?: boolean | undefined
  readonly selected?: boolean | undefined
  readonly onSelect?: ((productBusinessId: string) => void) | undefined
  readonly highlighted?: boolean | undefined
  readonly editReturnFlash?: boolean | undefined
  readonly showChevron?: boolean | undefined
  readonly onPickProductImage?: (() => void) | undefined
  readonly imageUploading?: boolean | undefined
}

export const EDIT_RETURN_FLASH_MS = 600

export const ProductListItem = memo(function ProductListItem({
  product,
  retailPriceSummary = product.retailPriceSummary,
  inventoryRow,
  onPress,
  selectable = false,
  selected = false,
  onSelect,
  canViewPurchaseData = false,
  canViewSensitiveInventory = true,
  highlighted = false,
  editReturnFlash = false,
  showChevron = true,
  onPickProductImage,
  imageUploading = false,
}: ProductListItemProps) {
  const { productBusinessId, productCode, readPack } = product
  const ownStock = useProductListInventoryRow(productBusinessId)
  const stock = inventoryRow ?? ownStock
  const chevronSize = useChromeSize(20)
  const isMarked = highlighted || (selectable && selected)
  return (
    <Pressable
      accessibilityRole={selectable ? 'checkbox' : 'button'}
      accessibilityLabel={formatIdentifierCodeForDisplay(productCode)}
      aria-checked={selectable ? selected : undefined}
      onPress={() => (selectable ? onSelect?.(productBusinessId) : onPress(productBusinessId))}
      testID={`product-row-${productCode}`}
      style={({ pressed }) => [styles.card, isMarked && styles.marked, pressed && styles.pressed]}
    >
      {editReturnFlash && <Flash />}
      <View style={styles.titleRow}>
        {selectable && <Checkbox isChecked={selected} />}
        <AppText role="title" numberOfLines={2} style={styles.code}>
          {formatIdentifierCodeForDisplay(productCode)}
        </AppText>
        {!selectable && showChevron && (
          <AppIcon name="ChevronRight" size={chevronSize} color={Colors.text.tertiary} />
        )}
      </View>
      <View style={styles.details}>
        <ProductThumbnail
          imageUrl={product.imageUrl}
          imageMediaRef={product.imageMediaRef}
          size={usePictureSize()}
          onPick={product.imageMediaRef || product.imageUrl ? undefined : onPickProductImage}
          isUploading={imageUploading}
        />
        <View style={styles.facts}>
          <AppText role="label" style={styles.spec}>
            {formatProductSpecLabel(product.specMode, product.skuCount)}
          </AppText>
          <AppText role="numeric" style={styles.price}>
            {formatProductSearchPriceLabel({
              summary: retailPriceSummary,
              fallbackPrice: product.retailPrice,
              readPack,
            })}
          </AppText>
          {product.status === 'inactive' && (
            <AppText role="meta" style={styles.offSale}>
              已下架
            </AppText>
          )}
        </View>
        <View style={styles.stock}>
          {describeStock(stock, { canViewPurchaseData, canViewSensitiveInventory }).map(
            (figure) => (
              <StockLine key={figure.label} {...figure} />
            ),
          )}
          <PackGloss text={describeStockInPacks(stock, readPack, canViewSensitiveInventory)} />
        </View>
      </View>
    </Pressable>
  )
})

function StockLine({ label, text, tone }: StockFigure) {
  return (
    <View style={styles.stockLine}>
      <AppText role="label" style={styles.stockLabel}>
        {label}
      </AppText>
      <AppText
        role="numeric"
        numberOfLines={1}
        adjustsFontSizeToFit
        minimumFontScale={0.85}
        style={[styles.stockValue, { color: STOCK_COLORS[tone] }]}
      >
        {text}
      </AppText>
    </View>
  )
}

function PackGloss({ text }: { readonly text: string | undefined }) {
  if (!text) return null
  return (
    <AppText role="meta" style={styles.gloss}>
      {text}
    </AppText>
  )
}

function Checkbox({ isChecked }: { readonly isChecked: boolean }) {
  const side = useChromeSize(22)
  const markSize = useChromeSize(16)
  return (
    <View
      style={[
        styles.checkbox,
        { width: side, height: side, marginRight: useChromeSize(10) },
        isChecked && styles.checked,
      ]}
    >
      {isChecked && (
        <AppIcon name="CheckSingle" size={markSize} strokeWidth={3} color={Colors.text.onPrimary} />
      )}
    </View>
  )
}

/** Shows where the product is that has just been edited. */
function Flash() {
  const strength = useSharedValue(0)
  useEffect(() => {
    const beats = 4
    strength.value = withRepeat(
      withTiming(1, { duration: EDIT_RETURN_FLASH_MS / beats }),
      beats,
      true,
    )
  }, [strength])
  const border = useAnimatedStyle(() => ({
    borderColor: interpolateColor(strength.value, [0, 1], ['transparent', Colors.primary.main]),
  }))
  return <Animated.View style={[styles.flash, border]} />
}

/** A share of the card's width, as the other two columns. */
function usePictureSize(): number {
  const { width: windowWidth } = useLayoutDimensions()
  const width = useIsSplitPane() ? MASTER_DETAIL_MASTER_WIDTH : windowWidth
  const room = width - 2 * (SIDE_MARGIN + CARD_PADDING + BORDER) - 2 * COLUMN_GAP
  return Math.min(useChromeSize(112), Math.floor(room * 0.3))
}

const STOCK_COLORS = {
  received: Colors.primary.main,
  issued: Colors.warning.main,
  stock: Colors.text.primary,
  short: Colors.danger,
} as const

const SIDE_MARGIN = 16
const CARD_PADDING = 12
const COLUMN_GAP = 8
const BORDER = 2

const styles = StyleSheet.create({
  card: {
    gap: Spacing.sm,
    marginHorizontal: SIDE_MARGIN,
    marginVertical: 6,
    padding: CARD_PADDING,
    borderWidth: BORDER,
    borderColor: 'transparent',
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
    ...Shadows.subtle,
  },
  marked: { borderColor: Colors.primary.main },
  pressed: { opacity: 0.7 },
  flash: {
    position: 'absolute',
    top: -BORDER,
    right: -BORDER,
    bottom: -BORDER,
    left: -BORDER,
    borderWidth: BORDER,
    borderRadius: Radius.large,
    pointerEvents: 'none',
  },
  titleRow: { flexDirection: 'row', alignItems: 'center' },
  code: { flex: 1, fontWeight: '700' },
  checkbox: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderColor: Colors.text.tertiary,
    borderRadius: 4,
  },
  checked: { borderColor: Colors.primary.main, backgroundColor: Colors.primary.main },
  details: { flexDirection: 'row', gap: COLUMN_GAP },
  facts: { flex: 3, alignItems: 'flex-start', gap: Spacing.xs, minWidth: 0 },
  spec: { color: Colors.text.secondary },
  price: { color: Colors.primary.main, fontWeight: '700' },
  offSale: {
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderRadius: Radius.small,
    color: Colors.text.secondary,
    backgroundColor: Colors.background.secondary,
    overflow: 'hidden',
  },
  stock: { flex: 4, gap: Spacing.xs, minWidth: 0 },
  stockLine: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  stockLabel: { minWidth: 14, color: Colors.text.tertiary, textAlign: 'center' },
  stockValue: { flex: 1, fontWeight: '600', textAlign: 'right' },
  gloss: { color: Colors.text.tertiary, textAlign: 'right' },
})

/*
 * Lists the SKUs of a product with their stock, prices and net sales, one pressable row each.
 * SkuList looks up the figures by SKU id and builds the name from the colour and size catalogues,
 * while SkuRow formats them and hides what the user may not see. Pressing a row opens the stock
 * movements of that SKU, with the same name as in the list. All quantities and prices go through
 * one pack setting, so the rows agree on their units.
 */
import {
  formatCountedText,
  formatCountedTextParts,
  formatReadPriceText,
  formatVisibleSkuSpecText,
  type PackFields,
  type SkuCatalogSize,
  specAxisDefaultFallbackNoun,
} from '@corvane/shared/catalog'
import {
  formatSensitiveInventory,
  HIDDEN_AMOUNT,
  type SpecAxisLabels,
} from '@corvane/shared/records'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { usePermission } from '../../services/rights/rights'
import { useSpecAxisLabels } from '../../services/settings/specAxisLabels'
import { AppText } from '../../ui/AppText'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { DetailCard } from '../../ui/detail/DetailCard'
import { AppIcon } from '../../ui/icons/AppIcon'
import { navigate } from '../../ui/navigation/navigationRef'
import type { RouteTarget } from '../../ui/navigation/routes'
import { Colors, Spacing } from '../../ui/tokens'
import { type DetailSku, nameOf } from './visibleSkus'

export interface ShownDetailSku extends DetailSku {
  readonly sku: string
}

export interface SkuListProps {
  readonly productBusinessId: string
  readonly productDisplayCode: string
  /**
   * Already filtered by the caller: the rows and the count in the title both come from this list,
   * in its order.
   */
  readonly visibleSkus: readonly ShownDetailSku[]
  readonly loading: boolean
  readonly colors: readonly SkuCatalogSize[]
  readonly sizes: readonly SkuCatalogSize[]
  /** Pieces by SKU, in the shop of the user. */
  readonly skuInventoryMap: ReadonlyMap<string, number>
  /**
   * Keyed by the SKU's businessId, like the stock.
   */
  readonly skuSalesMap: ReadonlyMap<string, number>
  readonly readPack: PackFields
}

/** The colours and sizes of a product. Each leads to what has moved its stock. */
export function SkuList({
  productBusinessId,
  productDisplayCode,
  visibleSkus,
  loading,
  colors,
  sizes,
  skuInventoryMap,
  skuSalesMap,
  readPack,
}: SkuListProps) {
  const labels = useSpecAxisLabels()
  // While loading, the title leaves out the count, since the list may not be complete yet.
  return (
    <DetailCard title={loading ? '规格明细' : `规格明细 (共${visibleSkus.length}个)`}>
      {loading ? (
        <ActivityIndicator size="small" color={Colors.primary.main} style={styles.loading} />
      ) : (
        visibleSkus.map((sku, index) => {
          const name = describeSku(sku, colors, sizes, labels)
          // A blank code counts as missing, hence || and not ??. A code of spaces is trimmed to ''
          // and gives way to the SKU's own code, then to a general word.
          const productCode = productDisplayCode.trim() || sku.sku || '商品'
          // A SKU that is absent from a map shows 0, so the maps need no entries for SKUs without
          // stock or sales. The dividing line is drawn above a row, which is why the first has
          // none.
          return (
            <SkuRow
              key={sku.businessId}
              sku={sku}
              name={name}
              stock={skuInventoryMap.get(sku.businessId) ?? 0}
              sales={skuSalesMap.get(sku.businessId) ?? 0}
              pack={readPack}
              isDivided={index > 0}
              onPress={() =>
                navigate(...stockMovementsOf(productBusinessId, sku.businessId, productCode, name))
              }
            />
          )
        })
      )}
    </DetailCard>
  )
}

/**
 * Returns the route name and its parameters as a tuple that is spread into navigate, so the
 * compiler checks the parameters against the route.
 */
function stockMovementsOf(
  productBusinessId: string,
  skuBusinessId: string,
  productCode: string,
  specText: string,
): RouteTarget<'StockMovement'> {
  return ['StockMovement', { productBusinessId, skuBusinessId, productCode, specText }]
}

/** In the shop's words for the two axes where a colour or a size is missing. */
function describeSku(
  { colorId, sizeId }: DetailSku,
  colors: readonly SkuCatalogSize[],
  sizes: readonly SkuCatalogSize[],
  labels: SpecAxisLabels,
): string {
  // A colour id that isn't in the catalogue is treated like a missing one: both take the fallback
  // word for that axis.
  const colorName = nameOf(colors, colorId) ?? specAxisDefaultFallbackNoun(labels, 'color')
  const sizeName = nameOf(sizes, sizeId) ?? specAxisDefaultFallbackNoun(labels, 'size')
  const names = { colorName, sizeName }
  // With the fallback turned off, the formatter may give no text at all. The next line then joins
  // both names, so a SKU with 均色 and 均码 reads "均色 / 均码" and the row is never left without a name.
  const visible = formatVisibleSkuSpecText(names, { labels, fallbackWhenAllSkip: false })
  return visible ?? `${colorName} / ${sizeName}`
}

function SkuRow({
  sku: { retailPrice, costPrice },
  name,
  stock,
  sales,
  pack,
  isDivided,
  onPress,
}: {
  readonly sku: DetailSku
  readonly name: string
  readonly stock: number
  readonly sales: number
  readonly pack: PackFields
  readonly isDivided: boolean
  readonly onPress: () => void
}) {
  // The permissions are read in each row and cover cost and stock only; the retail price and the
  // sales are shown to everyone who sees the list.
  const canViewCost = usePermission('sensitive.price.purchase')
  const canViewStock = usePermission('sensitive.inventory.view')
  // The quantity is put into words first and then shown or masked as a whole, so the unit is
  // hidden with the number.
  const stockText = formatSensitiveInventory(formatCountedText(stock, pack), canViewStock)
  // Comes in two parts: the main text, and a gloss that gets a smaller line of its own only when
  // there is one.
  const salesText = formatCountedTextParts(sales, pack)
  // A missing price is formatted as 0, so the row doesn't tell it from a price that is really 0.
  const cost = formatReadPriceText(costPrice ?? 0, pack)
  const shownCost = canViewCost ? cost : HIDDEN_AMOUNT
  return (
    <Pressable
      role="button"
      aria-label={`${name}，库存明细`}
      onPress={onPress}
      style={({ pressed }) => [styles.row, isDivided && styles.divided, pressed && styles.pressed]}
    >
      <View style={styles.left}>
        <AppText role="body" style={styles.name}>
          {name}
        </AppText>
        <AppText role="label" style={styles.fact}>
          {`库存 ${stockText}`}
        </AppText>
        <AppText role="label" style={styles.fact}>
          {`售价 ${formatReadPriceText(retailPrice ?? 0, pack)} / 进价 ${shownCost}`}
        </AppText>
      </View>
      <View style={styles.right}>
        <AppText role="label" style={styles.sales}>{`净销量 ${salesText.primary}`}</AppText>
        {salesText.gloss && (
          <AppText role="meta" style={styles.gloss}>
            {salesText.gloss}
          </AppText>
        )}
      </View>
      <AppIcon name="ChevronRight" size={useChromeSize(18)} color={Colors.text.tertiary} />
    </Pressable>
  )
}

/**
 * The left column takes the free width and may shrink, so a long name leaves room for the sales
 * and the arrow.
 */
const styles = StyleSheet.create({
  loading: { paddingVertical: Spacing.lg },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    minHeight: 44,
    paddingVertical: Spacing.md,
  },
  divided: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: Colors.border.light },
  pressed: { opacity: 0.6 },
  left: { flex: 1, gap: 2, minWidth: 0 },
  name: { fontWeight: '600' },
  fact: { color: Colors.text.secondary },
  right: { alignItems: 'flex-end' },
  sales: { fontWeight: '600' },
  gloss: { color: Colors.text.tertiary },
})

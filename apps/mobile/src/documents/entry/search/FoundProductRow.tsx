import { readSkuPrice, resolvePriceKindForCartScene } from '@corvane/shared/money'
import { nameProductCode } from '@corvane/shared/recognition'
import { formatSensitiveInventory, HIDDEN_AMOUNT } from '@corvane/shared/records'
import { memo } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { formatProductSearchDisplayPriceLabel } from '../../../cart/pricing/searchLabels'
import type { CartScene } from '../../../cart/scenes'
import type { SearchProduct } from '../../../queries/products/searchProduct'
import { usePermission } from '../../../services/rights/rights'
import { AppText } from '../../../ui/AppText'
import { inventoryToneStyle } from '../../../ui/barcodeCandidate'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { ProductThumbnail } from '../../../ui/ProductThumbnail'
import { Colors, Spacing } from '../../../ui/tokens'

export interface FoundProductRowProps {
  readonly product: SearchProduct
  readonly scene: CartScene
  readonly preferredSupplierId: string | undefined
  readonly onSelect: (product: SearchProduct) => void
}

export const FoundProductRow = memo(function FoundProductRow({
  product,
  scene,
  preferredSupplierId,
  onSelect,
}: FoundProductRowProps) {
  const maySeeStock = usePermission('sensitive.inventory.view')
  const maySeeCosts = usePermission('sensitive.price.purchase')
  const { productCode, inventory, imageUrl, imageMediaRef } = product
  const shownCode = nameProductCode(productCode)
  const isCost = resolvePriceKindForCartScene(scene) === 'cost'
  const price =
    isCost && !maySeeCosts ? HIDDEN_AMOUNT : priceLabelOf(product, scene, preferredSupplierId)
  return (
    <View style={styles.row}>
      <ProductThumbnail
        size={useChromeSize(44)}
        imageUrl={imageUrl}
        imageMediaRef={imageMediaRef}
      />
      <Pressable
        role="button"
        aria-label={shownCode}
        onPress={() => onSelect(product)}
        style={({ pressed }) => [styles.product, pressed && styles.pressed]}
      >
        <View style={styles.texts}>
          <AppText role="body" numberOfLines={1} style={styles.code}>
            {shownCode}
          </AppText>
          <View style={styles.figures}>
            <AppText role="meta" numberOfLines={1} style={styles.figure}>
              {`${isCost ? '进价' : '售价'} ${price}`}
            </AppText>
            <AppText
              role="meta"
              numberOfLines={1}
              style={[styles.figure, inventoryToneStyle(inventory, maySeeStock)]}
            >
              {`库存 ${formatSensitiveInventory(inventory, maySeeStock)}`}
            </AppText>
          </View>
        </View>
        <AppIcon name="plus-circle-outline" color={Colors.primary.main} />
      </Pressable>
    </View>
  )
})

/** What the chosen supplier asks for the goods, if that is known. */
function priceLabelOf(
  product: SearchProduct,
  scene: CartScene,
  supplierId: string | undefined,
): string {
  const { allSuppliers = [] } = product
  const asked = supplierId && allSuppliers.find(({ id }) => id === supplierId)?.price
  const ownPrice = readSkuPrice(product, resolvePriceKindForCartScene(scene))
  return formatProductSearchDisplayPriceLabel({
    scene,
    product,
    fallbackPrice: asked || ownPrice,
    preferFallbackPrice: Boolean(asked),
  })
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    paddingLeft: Spacing.lg,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
  },
  product: {
    flex: 1,
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    paddingRight: Spacing.lg,
  },
  pressed: { opacity: 0.6 },
  texts: { flex: 1, minWidth: 0 },
  code: { fontWeight: '600' },
  figures: { flexDirection: 'row', gap: Spacing.lg, marginTop: Spacing.xxs },
  figure: { color: Colors.text.secondary, fontVariant: ['tabular-nums'] },
})

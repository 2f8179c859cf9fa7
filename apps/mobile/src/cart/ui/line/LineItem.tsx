import { StyleSheet, View } from 'react-native'
import ReanimatedSwipeable from 'react-native-gesture-handler/ReanimatedSwipeable'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../../ui/tokens'
import type { InlineBadge } from './badges'
import { ProductContent } from './LineBody'
import { ProductHeader } from './LineHeader'
import {
  type ProductItem,
  ProductItemProvider,
  type ProductItemProviderProps,
  useProductItemContext,
} from './LineProvider'
import { LineRefinementPanel } from './LineRefinementPanel'
import { unifiedStyles } from './styles'

export interface ProductItemProps extends Omit<ProductItemProviderProps, 'children'> {
  readonly headerLeadingBadge?: InlineBadge | undefined
}

/** One line of a cart with all that can be done on it. */
export function UnifiedProductItemV2({ headerLeadingBadge, ...line }: ProductItemProps) {
  return (
    <ProductItemProvider {...line}>
      <LineCard leadingBadge={headerLeadingBadge} />
    </ProductItemProvider>
  )
}

function LineCard({ leadingBadge }: { readonly leadingBadge: InlineBadge | undefined }) {
  const item = useProductItemContext()
  const { data, config, isHighlighted, isNewProductDraft, onEditNewProductDraft } = item
  const { showDelete, showInventory, showAccuracyWarning } = config
  return (
    <ReanimatedSwipeable
      enabled={showDelete}
      friction={1}
      overshootRight={false}
      renderRightActions={() => <SwipedDelete onPress={item.handleDelete} />}
      containerStyle={[
        unifiedStyles.container,
        isHighlighted && unifiedStyles.containerHighlighted,
      ]}
      childrenContainerStyle={styles.card}
    >
      <ProductHeader
        productCode={data.customFields?.displaySku ?? data.productCode}
        inventory={data.inventory}
        badges={data.badges}
        leadingBadge={leadingBadge}
        showInventory={showInventory}
        showAccuracyWarning={showAccuracyWarning}
        isNewProductDraft={isNewProductDraft}
        showEditDraftAction={isNewProductDraft}
        onEditDraft={onEditNewProductDraft}
        inventoryReadPack={data}
      >
        {showDelete && <DeleteButton onPress={item.handleDelete} />}
      </ProductHeader>
      <ProductContent />
      {hasOpenPanel(item) && <LineRefinementPanel />}
    </ReanimatedSwipeable>
  )
}

/** A new product with colours and sizes has no others to fill its quantities in. */
function hasOpenPanel({ isExpanded, showSkuMatrix, showSpecModePicker, data }: ProductItem) {
  return isExpanded && (showSkuMatrix || (showSpecModePicker && data.specMode === 'multi'))
}

/** For those who have a mouse, or don't know the swipe. */
function DeleteButton({ onPress }: { readonly onPress: () => void }) {
  const size = useChromeSize(30)
  return (
    <TouchArea
      accessibilityLabel="删除商品"
      hitSlop={thumbSlop(size, size)}
      onPress={onPress}
      style={[unifiedStyles.deleteButton, { width: size, height: size }]}
    >
      <AppIcon name="Delete" size={useChromeSize(16)} color={Colors.error.main} />
    </TouchArea>
  )
}

function SwipedDelete({ onPress }: { readonly onPress: () => void }) {
  return (
    <View style={styles.swiped}>
      <TouchArea hitSlop={{}} onPress={onPress} style={styles.swipedButton}>
        <AppIcon name="Delete" size={20} color={Colors.text.onPrimary} />
        <AppText role="label" style={styles.swipedLabel}>
          删除
        </AppText>
      </TouchArea>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { backgroundColor: Colors.background.primary },
  swiped: { width: 80 },
  swipedButton: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.xs,
    backgroundColor: Colors.error.main,
  },
  swipedLabel: { color: Colors.text.onPrimary },
})

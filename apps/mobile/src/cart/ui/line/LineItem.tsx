import { SwipeToDelete } from '../../../ui/containers/SwipeToDelete'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors } from '../../../ui/tokens'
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
    <SwipeToDelete
      enabled={showDelete}
      onDelete={item.handleDelete}
      style={[unifiedStyles.container, isHighlighted && unifiedStyles.containerHighlighted]}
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
    </SwipeToDelete>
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

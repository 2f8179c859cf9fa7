/*
 * Puts one cart line together. The provider binds the line and its actions, and the card below it
 * reads them from the context and draws header, content and, when open, the panel. Swiping and the
 * header's button share one delete handler, and the same config switch turns both on.
 */
import { SwipeToDelete } from '../../../ui/containers/SwipeToDelete'
import type { InlineBadge } from './badges'
import { CartLineHeader } from './CartLineHeader'
import { ProductContent } from './LineBody'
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
  // Two components are needed here, as one can't read a context that it provides itself. The badge
  // goes past the provider as a plain prop.
  return (
    <ProductItemProvider {...line}>
      <LineCard leadingBadge={headerLeadingBadge} />
    </ProductItemProvider>
  )
}

function LineCard({ leadingBadge }: { readonly leadingBadge: InlineBadge | undefined }) {
  const item = useProductItemContext()
  const { data, config, isHighlighted } = item
  return (
    <SwipeToDelete
      enabled={config.showDelete}
      onDelete={item.handleDelete}
      style={[unifiedStyles.container, isHighlighted && unifiedStyles.containerHighlighted]}
    >
      <CartLineHeader
        data={data}
        config={config}
        leadingBadge={leadingBadge}
        onEditDraft={item.onEditNewProductDraft}
        onDelete={item.handleDelete}
      />
      <ProductContent />
      {hasOpenPanel(item) && <LineRefinementPanel />}
    </SwipeToDelete>
  )
}

/** A new product with colours and sizes has no others to fill its quantities in. */
function hasOpenPanel({ isExpanded, showSkuMatrix, showSpecModePicker, data }: ProductItem) {
  // Being expanded is not enough. deriveLineRules gives the matrix to ordinary lines and the
  // picker to drafts, so at most one of the two flags is set. An expanded draft opens the panel
  // when its specMode is 'multi' and stays closed otherwise.
  return isExpanded && (showSkuMatrix || (showSpecModePicker && data.specMode === 'multi'))
}

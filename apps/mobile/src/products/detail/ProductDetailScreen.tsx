/*
 * Shows the product details as a screen and leaves word for the product list about what was edited
 * or deleted.
 */
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { isProductListAnchoredSession, setProductListLeaveIntent } from '../list/leaveIntent'
import { ProductDetailView } from './ProductDetailView'

export function ProductDetailScreen() {
  const { productBusinessId, listAnchorIndex } = useRouteParams('ProductDetail')
  const navigation = useMainNavigation()
  return (
    <ProductDetailView
      productBusinessId={productBusinessId}
      onChanged={() => setProductListLeaveIntent({ kind: 'edit', productBusinessId })}
      onDeleted={() => {
        // Only a session anchored in the list gets a delete intent. It is set before going back,
        // so the list can find it.
        if (isProductListAnchoredSession(listAnchorIndex)) {
          setProductListLeaveIntent({ kind: 'delete', anchorIndex: listAnchorIndex })
        }
        navigation.goBack()
      }}
    />
  )
}

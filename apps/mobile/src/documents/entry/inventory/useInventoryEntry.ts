import { useInlineEditController } from '../../../cart/ui/edit/InlineEditContext'
import { useCartListRowRenderer } from '../../../cart/ui/list/CartListRow'
import { useScrollToNewItem } from '../../../ui/lists/useScrollToNewItem'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useAddFoundProduct } from '../search/useAddFoundProduct'
import { useProductSearch } from '../search/useProductSearch'

/** The goods of a document that moves stock without a partner, as its frame takes them. */
export function useInventoryEntry(scene: 'inventoryCheck' | 'inventoryTransfer') {
  const navigation = useMainNavigation()
  const controller = useInlineEditController()
  const search = useProductSearch()
  const { listRef, scrollToNewItem, scrollToItemForEdit, scrollToTop } = useScrollToNewItem()
  const addFoundProduct = useAddFoundProduct({ scene, search, scrollToNewItem })
  const renderRow = useCartListRowRenderer({ scene, scrollToItemForEdit })
  const openSelection = controller.runWithFinalizedEdits(() =>
    navigation.navigate('ProductSelection', { scene }),
  )
  return {
    scrollToTop,
    /** For the assistant, which works on the same lines. */
    agent: { controller, onOpenSelection: openSelection },
    frame: {
      scene,
      controller,
      listRef,
      renderRow,
      search: {
        search,
        onSelect: addFoundProduct,
        onSelectPress: openSelection,
      },
    },
  }
}

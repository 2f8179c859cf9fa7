import type { SpecMode } from '@corvane/shared/catalog'
import { useMemo } from 'react'
import { useStore } from 'zustand'
import type { CartItem } from '../../../cart/line'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import type { SearchProduct } from '../../../queries/products/searchProduct'
import type { PickedSupplier } from '../../../services/selectorResults'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import type { ProductSearch } from '../search/useProductSearch'
import { type PurchaseCheckout, purchaseCheckout } from './checkout'

/** What the assistant sees of the purchase screen, and what it may do there in the user's place. */
export interface PurchaseScreenAgentContext
  extends Pick<PurchaseCheckout, 'discount' | 'paidAmount' | 'paymentMethod' | 'remark'> {
  readonly selectedSupplier: PickedSupplier | null
  readonly onOpenSupplierPicker: () => void
  readonly searchKeyword: string
  readonly setSearchKeyword: (text: string) => void
  readonly searchResults: readonly FoundOperable[]
  readonly onSelectSearchResult: (productBusinessId: string) => void
  readonly onOpenProductSelection: () => void
  readonly removeItem: (itemId: string) => void
  /** Opens a new product; a line of a stored one stays as it is. */
  readonly onEditDraftItem: (itemId: string) => void
  readonly setItemSpecMode: (itemId: string, specMode: SpecMode) => void
  readonly setDiscount: (discount: number) => void
  readonly setPaidAmount: (text: string) => void
  readonly setPaymentMethod: (method: PurchaseCheckout['paymentMethod']) => void
  readonly setRemark: (remark: string) => void
}

interface FoundOperable {
  readonly productBusinessId: string
  readonly label: string
}

interface PurchaseAgentHandles {
  readonly search: ProductSearch
  readonly results: readonly SearchProduct[]
  readonly selectProduct: (product: SearchProduct) => unknown
  readonly openSupplierPicker: () => void
  /** Commits what is being typed first. */
  readonly openProductSelection: () => void
  readonly openEditProductDraft: (line: CartItem) => void
}

/** Its functions may be kept: they act on the screen as it is by then. */
export function usePurchaseScreenAgentContext(
  handles: PurchaseAgentHandles,
): PurchaseScreenAgentContext {
  const latest = useLatestRef(handles)
  const { search, results } = handles
  const { searchText: searchKeyword } = useStore(search)
  const checkout = purchaseCheckout.useForm()
  const actions = useMemo(() => {
    const { removeItem, setItemSpecMode } = useCartStore.getState()
    const { change } = purchaseCheckout
    return {
      onOpenSupplierPicker: () => latest.current.openSupplierPicker(),
      setSearchKeyword: (searchText: string) => latest.current.search.setState({ searchText }),
      onSelectSearchResult(productBusinessId: string) {
        const { results: found, selectProduct } = latest.current
        const product = found.find((each) => each.productBusinessId === productBusinessId)
        if (product) selectProduct(product)
      },
      onOpenProductSelection: () => latest.current.openProductSelection(),
      removeItem: (itemId: string) => removeItem('purchase', itemId),
      onEditDraftItem(itemId: string) {
        const line = useCartStore.getState().carts.purchase.byId[itemId]
        if (line?.isNewProductDraft) latest.current.openEditProductDraft(line)
      },
      setItemSpecMode: (itemId: string, specMode: SpecMode) =>
        setItemSpecMode('purchase', itemId, specMode),
      setDiscount: (discount: number) => change({ discount }),
      setPaidAmount: (paidAmount: string) => change({ paidAmount }),
      setPaymentMethod: (paymentMethod: PurchaseCheckout['paymentMethod']) =>
        change({ paymentMethod }),
      setRemark: (remark: string) => change({ remark }),
    }
  }, [latest])
  return useMemo(() => {
    const { selectedSupplier, discount, paidAmount, paymentMethod, remark } = checkout
    const searchResults = mapSearchResultsToOperables(results)
    const fields = { selectedSupplier, discount, paidAmount, paymentMethod, remark }
    return { ...actions, ...fields, searchKeyword, searchResults }
  }, [actions, checkout, searchKeyword, results])
}

export function mapSearchResultsToOperables(
  results: readonly Pick<SearchProduct, 'productBusinessId' | 'productCode'>[],
): readonly FoundOperable[] {
  return results.map(({ productBusinessId, productCode }) => ({
    productBusinessId,
    label: productCode,
  }))
}

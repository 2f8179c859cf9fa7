import type { SpecMode } from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { useMemo } from 'react'
import { useStore } from 'zustand'
import type { FoundOperable, PurchaseScreenAgentContext } from '../../../agent/snapshot/purchase'
import type { CartItem } from '../../../cart/line'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import type { SearchProduct } from '../../../queries/products/searchProduct'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { IN_FULL } from '../frame/formFields'
import type { ProductSearch } from '../search/useProductSearch'
import { type PurchaseCheckout, purchaseCheckout } from './checkout'

export interface PurchaseAgentHandles {
  readonly search: ProductSearch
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
  const { searchText: searchKeyword, found } = useStore(handles.search)
  const checkout = purchaseCheckout.useForm()
  const actions = useMemo(() => {
    const { removeItem, setItemSpecMode } = useCartStore.getState()
    const { change } = purchaseCheckout
    return {
      onOpenSupplierPicker: () => latest.current.openSupplierPicker(),
      setSearchKeyword: (searchText: string) => latest.current.search.setState({ searchText }),
      onSelectSearchResult(productBusinessId: string) {
        const { search, selectProduct } = latest.current
        const product = search
          .getState()
          .found.find((each) => each.productBusinessId === productBusinessId)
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
      payInFull: () => change({ paidAmount: IN_FULL }),
      setPaymentMethod: (paymentMethod: PurchaseCheckout['paymentMethod']) =>
        change({ paymentMethod }),
      setRemark: (remark: string) => change({ remark }),
      setDay: (day: number) => change({ day }),
    }
  }, [latest])
  return useMemo(() => {
    const { selectedSupplier, discount, paidAmount, paymentMethod, remark, day } = checkout
    const searchResults = mapSearchResultsToOperables(found)
    const fields = { selectedSupplier, discount, paidAmount, paymentMethod, remark, day }
    return { ...actions, ...fields, searchKeyword, searchResults }
  }, [actions, checkout, searchKeyword, found])
}

export function mapSearchResultsToOperables(
  results: readonly Pick<SearchProduct, 'productBusinessId' | 'productCode'>[],
): readonly FoundOperable[] {
  return results.map(({ productBusinessId, productCode }) => ({
    productBusinessId,
    label: formatIdentifierCodeForDisplay(productCode),
  }))
}

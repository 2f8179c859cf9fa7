import { useMemo } from 'react'
import type { CartItem } from '../../../cart/line'
import { resolveSalesDraftDealState } from '../../../cart/salesDraft/dealSpec'
import type { SalesDraftHandoff } from '../../../cart/salesDraft/editor'
import type { CartActions } from '../../../cart/ui/stores/cartActions'
import { useSalesProductDraftHandoffStore } from '../../../handoff/stores'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import type { MainNavigation } from '../../../ui/navigation/useMainNavigation'

type DraftCart = Pick<CartActions, 'applySalesProductDraftHandoff' | 'addSalesProductDraftToCart'>

/** New products go to the product form as drafts and come back into the cart: the sale creates them. */
export function useSalesProductDraftHandoff({
  navigation,
  cartActions,
  onAdded,
}: {
  readonly navigation: Pick<MainNavigation, 'navigate'>
  readonly cartActions: DraftCart
  readonly onAdded?: ((index: number) => void) | undefined
}) {
  const latest = useLatestRef({ cartActions, onAdded })
  return useMemo(() => {
    const open = (code: string | undefined, cartItemId?: string) => {
      const initialProductCode = code?.trim()
      navigation.navigate('ProductCreateEdit', {
        mode: 'sales-draft',
        returnToCartScene: 'sales',
        ...(initialProductCode && { initialProductCode }),
        ...(cartItemId && { cartItemId }),
      })
    }
    return {
      openAddProductDraft: (code?: string) => open(code),
      openEditProductDraft: ({ id, productCode }: CartItem) => open(productCode, id),
      /** What the cart can't take yet waits for the next time. */
      consumeOutboundDraft: () => {
        const { peek, ack } = useSalesProductDraftHandoffStore.getState()
        const draft = peek()
        if (!draft) return
        const { cartActions: cart, onAdded: tell } = latest.current
        if (draft.cartItemId) {
          if (cart.applySalesProductDraftHandoff(draft)) ack()
          return
        }
        const added = addDraft(draft, cart)
        if (!added?.success) return
        ack()
        tell?.(added.index)
      },
    }
  }, [navigation, latest])
}

function addDraft(draft: SalesDraftHandoff, cart: DraftCart) {
  const { productBusinessId, productCode, specMode, editedMatrix, salesNewProductDraft } = draft
  try {
    const deal = resolveSalesDraftDealState({ specMode, editedMatrix, pack: salesNewProductDraft })
    return cart.addSalesProductDraftToCart({
      productBusinessId,
      productCode,
      quantity: deal.quantity,
      quantityDenomination: 'base',
      initialSpecMode: deal.specMode,
      skuState: deal.skuState,
      specEditStash: deal.specEditStash,
      salesNewProductDraft,
    })
  } catch {
    // The draft contradicts itself: the user can open the form again and mend it.
    return undefined
  }
}

import { isExactProductBarcodeIdentityMatch } from '@corvane/shared/recognition'
import { useEffect } from 'react'
import { productSearchPolicyOf } from '../../../cart/policies/productSearch'
import type { CartScene } from '../../../cart/scenes'
import { readOpenDocument } from '../../../cart/ui/stores/writtenCarts'
import { useDatabase } from '../../../database/DatabaseProvider'
import type { SearchProduct } from '../../../queries/products/searchProduct'
import { ProductSearchService } from '../../../queries/search/ProductSearchService'
import { attempt } from '../../../services/errors/attempt'
import { takeStrayCodes } from '../../../services/scannerMailbox'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { showToast } from '../../../services/toastStore'
import { openOverlays } from '../../../ui/services/openOverlays'
import { isOfStyle } from './isOfStyle'
import { clearSearch, type ProductSearch, type ProductSearchText } from './useProductSearch'

interface TypedCodesTarget {
  readonly scene: CartScene
  readonly search: ProductSearch
  readonly addFoundFor: (
    searchText: string,
    product: SearchProduct,
    document: string,
  ) => Promise<boolean>
  /** Whether codes that were typed elsewhere are meant for this search. */
  readonly takesStrayCodes: boolean
}

type TypedText = Omit<ProductSearchText, 'found'>

/** Codes that a scanner or somebody types: the only product that one stands for goes straight into the cart. */
export function useTypedCodes({ scene, search, addFoundFor, takesStrayCodes }: TypedCodesTarget) {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()

  const findOnlyHit = async ({ searchText, inputSource }: TypedText) => {
    const { searchScene, filters } = productSearchPolicyOf(scene)
    const request = { keyword: searchText, inputSource, shopId, searchScene, limit: 2 }
    const { items } = await new ProductSearchService(database, tenantId).search(request, filters)
    const named = items.filter(
      ({ productCode, barcode }) =>
        isOfStyle(productCode, searchText) ||
        isExactProductBarcodeIdentityMatch(searchText, barcode),
    )
    const [product, ...others] = named.length > 0 ? named : items
    return others.length === 0 ? product : undefined
  }

  /** What isn't one certain product stays in the field to choose for, unless the next code is there already. */
  const add = async (
    typed: TypedText,
    document = readOpenDocument(scene),
  ): Promise<'taken' | 'in the field' | 'lost'> => {
    // At once: a second Enter means no second piece, and the next code may come before this one is found.
    clearSearch(search)
    const product = await findOnlyHit(typed)
    if (product) {
      await addFoundFor(typed.searchText, product, await document)
      return 'taken'
    }
    if (search.getState().searchText !== '') return 'lost'
    search.setState(typed)
    return 'in the field'
  }

  const addStrayCode = useLatestRef((searchText: string) =>
    attempt('搜索商品失败', async () => {
      // Nobody looks at the field.
      if ((await add({ searchText, inputSource: 'keyboard' })) !== 'taken') tellUnread(searchText)
    }),
  )
  useEffect(() => {
    if (!takesStrayCodes) return
    return takeStrayCodes((code) => {
      if (!openOverlays.makeRoom()) return false
      void addStrayCode.current(code)
      return true
    })
  }, [takesStrayCodes, addStrayCode])

  /** For Enter, which may come before the hits are shown: a scanner types as fast as that. */
  return (areHitsShown: boolean) =>
    attempt('搜索商品失败', async () => {
      const { searchText, inputSource } = search.getState()
      const typed = { searchText, inputSource }
      if (searchText.trim() === '') return
      // It may be written while the hits are read.
      const document = readOpenDocument(scene)
      // Hits in sight stay there to choose from.
      if (areHitsShown && !(await findOnlyHit(typed))) return
      if (search.getState().searchText !== searchText) return
      if ((await add(typed, document)) === 'lost') tellUnread(searchText)
    })
}

function tellUnread(code: string): void {
  showToast(`条码 ${code} 没有读入，请看搜索框`)
}

import { specAxisPair } from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { useCallback } from 'react'
import type { CartAddOptions } from '../../../cart/adding/request'
import type { CartScene } from '../../../cart/scenes'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { readOpenDocument } from '../../../cart/ui/stores/writtenCarts'
import { HapticService } from '../../../platform/haptics'
import type { SearchProduct } from '../../../queries/products/searchProduct'
import { attempt } from '../../../services/errors/attempt'
import { readCurrentSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { showToast } from '../../../services/toastStore'
import { refuseLateGoods } from './lateGoods'
import type { AddFoundProduct } from './useProductCameras'
import { clearSearch, type ProductSearch } from './useProductSearch'

export interface FoundProductTarget {
  readonly scene: CartScene
  readonly search: ProductSearch
  readonly scrollToNewItem: (index: number) => void
  /** What else the cart should know, as the supplier that the goods come from. */
  readonly optionsFor?: ((product: SearchProduct) => CartAddOptions) | undefined
}

/** Puts a product that was found into the cart, and makes room to enter its quantity. */
export function useAddFoundProduct(target: FoundProductTarget): AddFoundProduct {
  const latest = useLatestRef(target)
  // Goods that take a while to be recognised are for the list that was open when they were scanned.
  const { scene } = target
  return useCallback(
    (product, found = {}) => {
      const { search, scrollToNewItem, optionsFor } = latest.current
      const { productBusinessId } = product
      const { searchText } = search.getState()
      return attempt('添加商品失败', async () => {
        const { addProductToCart, countPieces } = cartActionsOf(scene)
        const { document = await readOpenDocument(scene), ...wish } = found
        const options = { ...optionsFor?.(product), ...wish }
        const before = countPieces(productBusinessId)
        const added = await addProductToCart({ productBusinessId, options, document })
        const { outcome, index, merged } = added
        if (outcome === 'rejected') {
          await refuseLateGoods(scene, document, product.productCode)
          throw new Error('商品已失效，请重新搜索')
        }
        // Who types fast is already looking for the next product.
        if (search.getState().searchText === searchText) clearSearch(search)
        if (merged && countPieces(productBusinessId) === before) tellUncounted(scene, product)
        else HapticService.success()
        scrollToNewItem(index)
      })
    },
    [latest, scene],
  )
}

/** Who scans piece by piece would believe that this one is counted. */
function tellUncounted(scene: CartScene, { productCode }: SearchProduct): void {
  const specs = specAxisPair(readCurrentSpecAxisLabels())
  const wanted = scene === 'inventoryCheck' ? '请核对件数' : `这一件请点${specs}`
  HapticService.error()
  showToast(`${formatIdentifierCodeForDisplay(productCode)} 已在单上，${wanted}`)
}

import { useCallback } from 'react'
import { showAlert } from '../../../platform/alert'
import type { SearchProduct } from '../../../queries/products/searchProduct'
import { type FoundProductTarget, useAddFoundProduct } from '../search/useAddFoundProduct'
import type { AddFoundProduct } from '../search/useProductCameras'
import { choosePurchaseSupplier, purchaseCheckout } from './checkout'
import { handleSupplierSelection, resolveSupplierForProduct } from './supplier'

/** Puts a product that was found on the purchase. Who supplies it supplies the order, while nobody else does. */
export function useAddPurchasedProduct(
  target: Pick<FoundProductTarget, 'search' | 'scrollToNewItem'>,
): AddFoundProduct {
  const add = useAddFoundProduct({
    ...target,
    scene: 'purchase',
    optionsFor: (product) =>
      resolveSupplierForProduct({
        selectedSupplier: purchaseCheckout.read().selectedSupplier,
        product: withoutSummary(product),
      }),
  })
  return useCallback(
    async (product, found) => {
      if (!purchaseCheckout.read().selectedSupplier) {
        const supplier = await askSupplier(product)
        if (!supplier) return false
        const { supplierId: id, supplierName: name } = supplier
        if (id) choosePurchaseSupplier({ id, name })
      }
      return add(product, found)
    },
    [add],
  )
}

function askSupplier({ productCode, allSuppliers = [], supplierId: defaultId }: SearchProduct) {
  return handleSupplierSelection({
    productCode,
    suppliers: allSuppliers.map(({ id, name }) => ({
      supplierId: id,
      supplierName: name,
      isDefault: id === defaultId,
    })),
    alertFn: showAlert,
  })
}

/** A search names "王记 等2个供应商", which is nobody. */
function withoutSummary({ allSuppliers }: SearchProduct) {
  return { allSuppliers }
}

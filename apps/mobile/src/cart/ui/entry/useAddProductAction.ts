import { useCallback } from 'react'
import { shouldBlockOfflineCatalogWrite } from '../../../services/offline/offlinePolicy'
import { useIsDeviceOffline } from '../../../services/offline/useIsDeviceOffline'
import { usePermission } from '../../../services/rights/rights'
import { showOfflineCatalogWriteAlert } from '../../../ui/alerts/showOfflineCatalogWriteAlert'
import type { Routes } from '../../../ui/navigation/routes'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'

type ProductForm = NonNullable<Routes['ProductCreateEdit']>

type ProductFormStart = Pick<
  ProductForm,
  'initialProductCode' | 'initialCategoryId' | 'initialSupplierMappings' | 'returnToCartScene'
>

/** The way from a cart to a product that the catalogue doesn't have yet. */
export function useAddProductAction() {
  const navigation = useMainNavigation()
  const canCreateProduct = usePermission('goods.product.create')
  const isOffline = useIsDeviceOffline()
  const createBlocked = canCreateProduct && shouldBlockOfflineCatalogWrite(isOffline)
  const addProduct = useCallback(
    (params: ProductFormStart = {}) => {
      if (createBlocked) showOfflineCatalogWriteAlert()
      else if (canCreateProduct) navigation.navigate('ProductCreateEdit', toForm(params))
    },
    [navigation, canCreateProduct, createBlocked],
  )
  const canAddProduct = canCreateProduct && !createBlocked
  return { canCreateProduct, createBlocked, canAddProduct, addProduct }
}

/** The form fills in what it doesn't get; an empty text would stand in its field. */
function toForm(params: ProductFormStart): ProductForm {
  const { initialCategoryId, initialSupplierMappings, returnToCartScene } = params
  const initialProductCode = params.initialProductCode?.trim()
  return {
    ...(initialProductCode && { initialProductCode }),
    ...(initialCategoryId && { initialCategoryId }),
    ...(initialSupplierMappings?.length && { initialSupplierMappings }),
    ...(returnToCartScene && { returnToCartScene }),
  }
}

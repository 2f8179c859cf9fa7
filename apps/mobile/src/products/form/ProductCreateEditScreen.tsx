import { useState } from 'react'
import { defer } from 'rxjs'
import { useCartStore } from '../../cart/ui/stores/cartStore'
import { useDatabase } from '../../database/DatabaseProvider'
import { useObservable } from '../../queries/useObservable'
import { useSessionShop } from '../../services/session/useSessionShop'
import { EmptyState } from '../../ui/business/EmptyState'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { useRouteParams } from '../../ui/navigation/useMainNavigation'
import { startOfNewProduct, startOfStoredProduct } from './formStart'
import { ProductFormView } from './ProductFormView'
import { readStoredProduct } from './storedProduct'

/** Creates a product, changes one, or describes the new product of a cart's line. */
export function ProductCreateEditScreen() {
  const productBusinessId = useRouteParams('ProductCreateEdit')?.productBusinessId
  const isRestoring = useCartStore((store) => store.isRestoring)
  if (isRestoring) return <LoadingView />
  return productBusinessId ? (
    <StoredProductForm productBusinessId={productBusinessId} />
  ) : (
    <NewProductForm />
  )
}

function NewProductForm() {
  const params = useRouteParams('ProductCreateEdit')
  const [start] = useState(() => startOfNewProduct(params))
  return <ProductFormView start={start} />
}

function StoredProductForm({ productBusinessId }: { readonly productBusinessId: string }) {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const { value, loading, error, retry } = useObservable(
    () =>
      defer(async () => {
        const product = await readStoredProduct(database, { tenantId, shopId }, productBusinessId)
        return product && startOfStoredProduct(product)
      }),
    [database, tenantId, shopId, productBusinessId],
    undefined,
  )
  if (loading) return <LoadingView />
  if (error) return <LoadFailedView onRetry={retry} />
  if (!value) return <EmptyState icon="Products" title="商品不存在或已删除" />
  return <ProductFormView start={value} />
}

import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from 'react'
import {
  type ProductSkuBatch,
  ProductSkuBatchStore,
  type ProductSkuData,
} from '../../stock/skuBatchStore'
import { useProductSkuBatchObserver } from '../../stock/useSkuBatch'

const ProductSkuBatchContext = createContext<ProductSkuBatchStore | undefined>(undefined)

/** Above the lines of a screen: the SKUs of all their products and what the shop has of them, as they change. */
export function ProductSkuBatchProvider({
  productBusinessIds,
  shopId,
  tenantId,
  children,
}: {
  readonly productBusinessIds: readonly string[]
  readonly shopId: string
  readonly tenantId: string
  readonly children: ReactNode
}) {
  const value = useProductSkuBatchObserver(productBusinessIds, shopId, tenantId)
  return <ProductSkuBatchValueProvider value={value}>{children}</ProductSkuBatchValueProvider>
}

/** For a screen that follows the SKUs itself. */
export function ProductSkuBatchValueProvider({
  value,
  children,
}: {
  readonly value: ProductSkuBatch
  readonly children: ReactNode
}) {
  const [store] = useState(() => new ProductSkuBatchStore(value))
  useLayoutEffect(() => store.update(value), [store, value])
  return <ProductSkuBatchContext value={store}>{children}</ProductSkuBatchContext>
}

/** A line hears only of its own product. */
export function useProductSkuFromBatch(productBusinessId: string): ProductSkuData {
  const store = useContext(ProductSkuBatchContext)
  if (!store) {
    throw new Error(
      '[ProductSkuBatchContext] useProductSkuFromBatch must be used within a ProductSkuBatchProvider. Ensure the parent Screen wraps its cart list with <ProductSkuBatchProvider>.',
    )
  }
  const subscribe = useCallback(
    (listener: () => void) => store.subscribe(productBusinessId, listener),
    [store, productBusinessId],
  )
  return useSyncExternalStore(subscribe, () => store.getSnapshot(productBusinessId))
}

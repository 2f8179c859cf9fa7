/*
 * Hands one product aggregate down to the components below it. The provider takes the one it is
 * given or else resolves it from the container, and the hook fails loudly outside a provider.
 */
import { createContext, type ReactNode, use, useMemo } from 'react'
import type { ProductAggregate } from '../../bookkeeping/product/aggregate'
import { mobileContainer } from '../../services/container'

interface ProductAggregateProviderProps {
  /** In place of the application's own. */
  readonly value?: ProductAggregate | undefined
  readonly children: ReactNode
}

const ProductAggregateContext = createContext<ProductAggregate | undefined>(undefined)

export function ProductAggregateProvider({ value, children }: ProductAggregateProviderProps) {
  // Kept until `value` changes, so drawing again doesn't ask the container anew.
  const service = useMemo(() => value ?? mobileContainer.resolve('PRODUCT_AGGREGATE'), [value])
  return <ProductAggregateContext value={service}>{children}</ProductAggregateContext>
}

export function useProductAggregate(): ProductAggregate {
  const service = use(ProductAggregateContext)
  if (service) return service
  throw new Error('useProductAggregate must be used within ProductAggregateProvider')
}

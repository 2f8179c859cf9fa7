import { useEffect, useMemo } from 'react'
import { useProductSkuBatchObserver } from '../../cart/stock/useSkuBatch'
import { resolveStoredProductIdentity } from '../../database/projections/productCodeIdentity'
import { createLogger } from '../../log/logger'
import { useProduct } from '../../screenData/products/useProduct'
import { useProductCategories } from '../../screenData/products/useProductCategories'
import { useProductSalesQuantity } from '../../screenData/products/useProductSalesQuantity'
import { useProductInventorySummary } from '../../screenData/products/useProducts'
import { useSkuColorSizeAttributes } from '../../screenData/products/useSkuAttributes'
import { useSessionShop } from '../../services/session/useSessionShop'
import { useReadPackDisplay } from './usePackDisplay'
import { buildMultiSpecPriceSummaries, resolveProductDetailVisibleSkus } from './visibleSkus'

const log = createLogger('ProductDetailPricing')
const NO_SKUS = { skus: [], inventoryMap: new Map<string, number>() }

/** All that the details of a product show, as it changes. Stock and sales are those of the user's shop. */
export function useProductDetailData(productBusinessId: string) {
  const { tenantId, shopId } = useSessionShop()
  const { product, loading: productLoading } = useProduct(productBusinessId, tenantId)
  const { categories } = useProductCategories()
  const entry = useProductSkuBatchObserver([productBusinessId], shopId, tenantId).get(
    productBusinessId,
  )
  const { skus, inventoryMap } = entry ?? NO_SKUS
  const { colors, sizes, loading: attributesLoading } = useSkuColorSizeAttributes(skus, tenantId)
  const { data: sales, isLoading: loadingSales } = useProductSalesQuantity(productBusinessId)
  const readPack = useReadPackDisplay(productBusinessId, tenantId, product?.isPackPrice === true)

  const { specMode, costPrice = null, retailPrice = null } = product ?? {}
  const visibleSkus = useMemo(
    () => resolveProductDetailVisibleSkus({ specMode, skus, colors, sizes, attributesLoading }),
    [specMode, skus, colors, sizes, attributesLoading],
  )
  const summaries = useMemo(
    () =>
      buildMultiSpecPriceSummaries({
        skus: visibleSkus,
        isMultiSpec: specMode === 'multi',
        defaultCostPrice: costPrice,
        defaultRetailPrice: retailPrice,
      }),
    [visibleSkus, specMode, costPrice, retailPrice],
  )
  useEffect(() => {
    if (!summaries) return
    log.debug('Derived multi-spec product detail price summary', {
      productBusinessId,
      skuCount: visibleSkus.length,
      ...summaries,
    })
  }, [productBusinessId, visibleSkus.length, summaries])

  return {
    tenantId,
    product,
    productLoading,
    productIdentity: product && resolveStoredProductIdentity(product),
    categories,
    colors,
    sizes,
    visibleSkus,
    loadingSkus: productBusinessId !== '' && (entry === undefined || attributesLoading),
    skuInventoryMap: inventoryMap,
    skuSalesMap: sales.bySku,
    retailPriceSummary: summaries?.retailPriceSummary,
    costPriceSummary: summaries?.costPriceSummary,
    totalCumulativeSales: loadingSales ? undefined : sales.total,
    totalInventory: useTotalInventory(productBusinessId, entry?.inventoryMap),
    readPack,
  }
}

/** The figure of the lists, and the sum of the SKUs until it is there. */
function useTotalInventory(
  productBusinessId: string,
  inventoryMap: ReadonlyMap<string, number> | undefined,
): number | undefined {
  const { inventoryState } = useProductInventorySummary(
    productBusinessId ? [productBusinessId] : [],
  )
  const summary =
    inventoryState.status === 'ready' ? inventoryState.byProductId[productBusinessId] : undefined
  return (
    summary?.totalInventory ??
    (inventoryMap && [...inventoryMap.values()].reduce((sum, count) => sum + count, 0))
  )
}

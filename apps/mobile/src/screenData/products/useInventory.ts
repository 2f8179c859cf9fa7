/*
 * Gives a screen functions that read stock from the inventory service of the container, bound to
 * one tenant and shop. Most of them pass through one wrapper, which answers an empty value when an
 * id is blank and logs a failure before throwing it again.
 */
import { useMemo } from 'react'
import type { StockMovementViewRequest } from '../../bookkeeping/services/stockReads'
import { mobileContainer } from '../../services/container'
import { ErrorHandler } from '../../services/errors/errorHandler'

/** Asks once what is in stock and what has moved it. A failure is logged, and left to the caller. */
export function useInventory(tenantId: string, shopId: string) {
  // The functions keep their identity until tenant or shop changes, so they can stand in the
  // dependencies of an effect.
  return useMemo(() => {
    const service = mobileContainer.resolve('INVENTORY_SERVICE')
    const read = async <Answer>(
      context: string,
      isAsked: boolean,
      nothing: Answer,
      ask: () => Promise<Answer>,
    ): Promise<Answer> => {
      // The service is not called here, so a screen whose shop is not known yet gets 0, an empty
      // map or an empty list instead of an error.
      if (!tenantId || !shopId || !isAsked) return nothing
      try {
        return await ask()
      } catch (error) {
        ErrorHandler.handleSilent(error, context)
        throw error
      }
    }
    const getSkuInventory = (skuId: string) =>
      read(`Get SKU inventory error: ${skuId}`, skuId !== '', 0, () =>
        service.getSkuInventory(tenantId, shopId, skuId),
      )
    return {
      getSkuInventory,
      getBatchInventory: (skuIds: readonly string[]) =>
        read<ReadonlyMap<string, number>>(
          `Get batch inventory error: ${skuIds.length} SKUs`,
          skuIds.length > 0,
          new Map(),
          () => service.getBatchInventory(tenantId, shopId, skuIds),
        ),
      // Builds on getSkuInventory, so a failed read rejects and is not mistaken for too little
      // stock. A blank SKU counts as 0 in stock.
      checkInventory: async (skuId: string, required: number) =>
        (await getSkuInventory(skuId)) >= required,
      getStockMovements: (skuId: string) =>
        read(`Get SKU movements error: ${skuId}`, skuId !== '', [], () =>
          service.getStockMovements(tenantId, shopId, skuId),
        ),
      getEnrichedStockMovements: (skuId: string) =>
        read(`Get enriched SKU movements error: ${skuId}`, skuId !== '', [], () =>
          service.getEnrichedStockMovements(tenantId, shopId, skuId),
        ),
      readStockMovementView: (request: StockMovementViewRequest) =>
        service.readStockMovementView(tenantId, shopId, request),
    }
  }, [tenantId, shopId])
}

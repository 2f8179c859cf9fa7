/*
 * Offers the two things a user can do to an open product: change its sale status and delete it.
 * Both run through busily, ask first where needed, then make the change and tell the listener only
 * if it succeeded.
 */
import { useState } from 'react'
import {
  buildDeleteBlockedInventoryAlertMessage,
  DELETE_BLOCKED_INVENTORY_ALERT_TITLE,
  deletePrecheck,
} from '../../bookkeeping/product/deletion'
import { useDatabase } from '../../database/DatabaseProvider'
import { useProductCommands } from '../../screenData/products/useProductCommands'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { useSessionShop } from '../../services/session/useSessionShop'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { changeProducts } from '../changes'
import type { ProductStatusChoice } from '../list/filters'
import { useOffSaleQuestion } from '../useOffSaleQuestion'

export interface ProductActionListeners {
  readonly onChanged?: (() => void) | undefined
  readonly onDeleted: () => void
}

/** Puts the product on sale or takes it off, or deletes it. */
export function useProductActions(
  productBusinessId: string,
  productCode: string,
  { onChanged, onDeleted }: ProductActionListeners,
) {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const commands = useProductCommands()
  const mayTakeOffSale = useOffSaleQuestion()
  const [isBusy, setBusy] = useState(false)
  const productBusinessIds = [productBusinessId]

  // A call that comes while isBusy is set is dropped, not queued. Errors are caught here so that
  // the busy mark is cleared after a failure too.
  const busily = async (work: () => Promise<void>) => {
    if (isBusy) return
    setBusy(true)
    await work().catch((error: unknown) => ErrorHandler.handle(error))
    setBusy(false)
  }

  return {
    isBusy,
    setStatus: (status: ProductStatusChoice) =>
      busily(async () => {
        // Only taking a product off sale may raise a question; putting it on sale goes straight
        // ahead.
        const isWanted = status === 'active' || (await mayTakeOffSale('single', productBusinessIds))
        if (!isWanted) return
        const title = status === 'active' ? '上架商品' : '下架商品'
        const change = () => commands.batchUpdateStatus(productBusinessIds, status)
        if (await changeProducts(title, change)) onChanged?.()
      }),
    remove: () =>
      busily(async () => {
        const title = '删除商品'
        const { blocked } = await deletePrecheck(database, tenantId, productBusinessIds)
        // Only one product is checked, so the first blocked entry is this one, or undefined if
        // nothing stands in the way.
        const [withStock] = blocked
        const isWanted = await askIfSure(
          withStock
            ? {
                title: DELETE_BLOCKED_INVENTORY_ALERT_TITLE,
                message: buildDeleteBlockedInventoryAlertMessage(withStock),
                answer: '清零并删除',
              }
            : { title, message: `删除「${productCode}」？`, answer: '删除' },
        )
        if (!isWanted) return
        // The same withStock picks both question and command, so stock is set to zero only after
        // the user has agreed to exactly that.
        const isDone = await changeProducts(title, () =>
          withStock
            ? commands.deleteProductsWithInventoryZeroing(productBusinessIds)
            : commands.deleteProduct(productBusinessId),
        )
        if (isDone) onDeleted()
      }),
  }
}

/** What is asked before products go off sale or out of the catalogue, and how a failure is told. */

import { safeAdd } from '@corvane/shared/money'
import { buildDeactivateInventoryConfirmMessage } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { ProductCommandResult } from '../documents/write/product/commands'
import { showAlert } from '../platform/alert'
import type { ShopOfTenant } from '../queries/stock/productBalances'
import { queryInventoryByProductBusinessIds } from '../queries/stock/products'
import { ErrorHandler } from '../services/errors/errorHandler'
import { askIfSure } from '../ui/alerts/askIfSure'

export interface OffSaleQuestion extends ShopOfTenant {
  readonly scope: 'single' | 'batch'
  readonly productBusinessIds: readonly string[]
  readonly canViewQuantity: boolean
}

/** Goods that are left can't be sold any more: the user is asked first. */
export async function mayTakeOffSale(
  database: Database,
  { tenantId, shopId, scope, productBusinessIds, canViewQuantity }: OffSaleQuestion,
): Promise<boolean> {
  const stock = await queryInventoryByProductBusinessIds(
    database,
    tenantId,
    shopId,
    productBusinessIds,
  )
  const left = [...stock.values()].filter((quantity) => quantity > 0)
  if (left.length === 0) return true
  const totalQuantity = safeAdd(...left)
  const question = { scope, canViewQuantity, totalQuantity, productCount: left.length }
  return askIfSure({
    title: '下架商品',
    message: buildDeactivateInventoryConfirmMessage(question),
    answer: '下架',
  })
}

/** True when it was done. Otherwise the user has been told why not. */
export async function changeProducts(
  title: string,
  change: () => Promise<ProductCommandResult>,
): Promise<boolean> {
  try {
    const result = await change()
    if (!result.success) void showAlert({ title, message: result.error.message })
    return result.success
  } catch (error) {
    ErrorHandler.handleWithTitle(error, title)
    return false
  }
}

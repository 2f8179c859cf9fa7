/** What is asked before products go off sale or out of the catalogue, and how a failure is told. */

import { safeAdd } from '@corvane/shared/money'
import { buildDeactivateInventoryConfirmMessage } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { ProductCommandResult } from '../bookkeeping/product/commands'
import { deletePrecheck } from '../bookkeeping/product/deletion'
import { showAlert } from '../platform/alert'
import { ErrorHandler } from '../services/errors/errorHandler'
import { askIfSure } from '../ui/alerts/askIfSure'

export interface OffSaleQuestion {
  readonly tenantId: string
  readonly scope: 'single' | 'batch'
  readonly productBusinessIds: readonly string[]
  readonly canViewQuantity: boolean
}

/** Goods that are left in any shop can't be sold any more: the user is asked first. */
export async function mayTakeOffSale(
  database: Database,
  { tenantId, scope, productBusinessIds, canViewQuantity }: OffSaleQuestion,
): Promise<boolean> {
  const { blocked } = await deletePrecheck(database, tenantId, productBusinessIds)
  const left = blocked
    .map(({ nonZeroShops }) => nonZeroShops.filter(({ balance }) => balance > 0))
    .filter((shops) => shops.length > 0)
  if (left.length === 0) return true
  const totalQuantity = safeAdd(...left.flat().map(({ balance }) => balance))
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

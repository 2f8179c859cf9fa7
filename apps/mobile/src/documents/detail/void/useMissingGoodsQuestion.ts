/*
 * Gives a check to run before a document is voided: it looks up which goods are missing each time
 * it is called, not when the screen renders, and asks the user only if there are some.
 */
import type { DocumentHeaderTable } from '@corvane/shared/sync'
import { useDatabase } from '../../../database/DatabaseProvider'
import { usePermission } from '../../../services/rights/rights'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { askIfSure } from '../../../ui/alerts/askIfSure'
import { listShown } from '../../../ui/alerts/listShown'
import { readMissingGoods } from './goodsOfVoid'

/** Goods that were sold since can't leave once more: as when a document is entered, the user decides. */
export function useMissingGoodsQuestion(
  table: DocumentHeaderTable,
  billNo: string,
): () => Promise<boolean> {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const canSeeStock = usePermission('sensitive.inventory.view')
  return async () => {
    const bill = { tenantId, shopId, billNo }
    const missing = await readMissingGoods(database, table, bill, canSeeStock)
    // With nothing missing there is no question. Otherwise the user's answer is the result, and
    // false means that the document stays.
    if (missing.length === 0) return true
    const message = listShown(missing)
    return askIfSure({ title: '库存不足，仍要作废？', message, answer: '继续作废' })
  }
}

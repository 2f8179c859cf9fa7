/** Sends goods back to their supplier. */

import { assertPurchaseReturnForPersistence } from '@corvane/shared/records'
import type { CartItem } from '../../cart/line'
import { assertCanWriteSyncTable } from '../../services/rights/writeOptions'
import type { EventStore } from '../eventStore'
import { purchaseReturnEvents } from '../events'
import { withPresentNames } from '../materialise/presentNames'
import { analyseSubmitLines, prepareGoods } from '../materialise/submitLines'
import { readOriginalLines } from '../originalLines'
import { type PurchaseReturn, preparePurchaseReturn } from '../rows/purchaseReturn'
import { orderAmountsOf } from '../submitLine'
import { type CancelDocumentInput, cancelDocument } from './cancelDocument'
import { type PrefillData, readPrefill } from './prefill'
import {
  authorOf,
  type DocumentInput,
  readPartner,
  type WrittenDocument,
  writeDocument,
} from './writeDocument'

/**
 * The supplier, the lines and the original lines are left out since `sendBack` reads or builds
 * them itself; the caller gives ids and cart items.
 */
export interface PurchaseReturnInput
  extends DocumentInput,
    Omit<PurchaseReturn, 'supplier' | 'lines' | 'originalLines'> {
  readonly supplierId: string
  readonly supplierName?: string | undefined
  readonly items: readonly CartItem[]
}

export interface PurchaseReturnService {
  createPurchaseReturn(input: PurchaseReturnInput): Promise<WrittenDocument>
  cancelPurchaseReturn(input: CancelDocumentInput): Promise<void>
  getPrefillData(returnId: string): Promise<PrefillData<'purchase_returns'>>
}

export function createPurchaseReturnService(store: EventStore): PurchaseReturnService {
  const { database } = store
  return {
    createPurchaseReturn: (input) => sendBack(store, input),
    // Passes no callback for earlier prices, unlike the cancelling of a purchase: `sendBack`
    // writes no catalogue prices that would have to be put back.
    cancelPurchaseReturn: (input) => cancelDocument(store, purchaseReturnEvents, input),
    getPrefillData: (returnId) =>
      readPrefill(database, 'purchase_returns', 'purchase_return_details', returnId),
  }
}

/**
 * The right to write is checked before anything is read. The supplier, the original lines and the
 * goods are then read inside the callback, and their rows are returned in one list with those of
 * the return.
 */
async function sendBack(store: EventStore, input: PurchaseReturnInput): Promise<WrittenDocument> {
  const { database } = store
  const { tenantId, supplierId: id, supplierName: name } = input
  assertCanWriteSyncTable(input.permissions, { table: 'purchase_returns', label: '采购退货' })
  const submitted = analyseSubmitLines(
    'purchaseReturn',
    await withPresentNames(store.database, input.tenantId, input.items),
  )
  return writeDocument(store, input, async (entry) => {
    const supplier = await readPartner(store, 'purchase_returns', tenantId, { id, name })
    // The lines of the purchase that the goods came from, read by `originalOrderId` and handed on
    // to `preparePurchaseReturn` along with the new lines.
    const originalLines = await readOriginalLines(
      database,
      'purchase_orders',
      input.originalOrderId,
    )
    // Takes no new products, so the goods sent back are matched without drafts from the cart.
    const goods = await prepareGoods(database, authorOf(input), [submitted])
    const lines = goods.linesOf(submitted)
    // The total is worked out from the prepared lines and spread after `...input` in the check
    // below, so it wins over a total of the same name from the caller.
    const { totalAmount } = orderAmountsOf({ lines })
    const supplierName = supplier.name
    assertPurchaseReturnForPersistence({ ...input, supplierName, totalAmount, items: lines })
    const document = { ...input, supplier, lines, originalLines }
    return [...preparePurchaseReturn(store, entry, document), ...goods.ops]
  })
}

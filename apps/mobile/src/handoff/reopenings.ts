/**
 * A document that is written anew is in no books from when it is void until its goods are in a stored cart. The
 * application may end in between. So its handoff is noted first: if the document is void by then, the next start hands
 * it on once more.
 */

import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { z } from 'zod'
import { type ShopContext, useCartStore } from '../cart/ui/stores/cartStore'
import { keptCartsPrefix } from '../cart/ui/stores/writtenCarts'
import { getDatabase } from '../database/instance'
import { readLastingValues, writeLastingValues } from '../database/objectLayer/lastingValues'
import { findLatestHeaderByBillNo } from '../database/queries/versionedRows'
import { createLogger } from '../log/logger'
import type { DocumentHandoff } from './payloads'
import {
  useInventoryTransferHandoffStore,
  usePurchaseHandoffStore,
  usePurchaseReturnHandoffStore,
  useSalesExchangeHandoffStore,
  useSalesHandoffStore,
} from './stores'

export type Reopening = Pick<DocumentHandoff, 'original'>

const QUEUES = {
  sales_orders: useSalesHandoffStore,
  sales_exchanges: useSalesExchangeHandoffStore,
  purchase_orders: usePurchaseHandoffStore,
  purchase_returns: usePurchaseReturnHandoffStore,
  inventory_transfers: useInventoryTransferHandoffStore,
}

const notedSchema = z.object({
  original: z.object({
    table: z.custom<keyof typeof QUEUES>((table) => Object.hasOwn(QUEUES, String(table))),
    billNo: z.string(),
  }),
})

export const COPY_FAILED_AFTER_VOID_MESSAGE =
  '单据已作废，但复制开单失败，请手动使用「复制开单」重试'

const log = createLogger('Reopenings')

/** To be called once there is room for the goods. False: the document stays in force. */
export async function voidOriginal(handoff: Reopening): Promise<boolean> {
  const { makeVoid } = handoff.original ?? {}
  if (!makeVoid) return true
  await note(handoff, handoff)
  return makeVoid()
}

/** Once the goods are in their cart, or stay in their document. */
export function forgetReopening(handoff: Reopening): Promise<void> {
  return note(handoff, undefined)
}

/** The answer ends it. */
export function resumeReopenings(database: Database): () => void {
  return useCartStore.subscribe(({ isRestoring, shopContext }, before) => {
    if (!before.isRestoring || isRestoring || !shopContext) return
    resume(database, shopContext).catch((error: unknown) =>
      log.error('What was to be written anew can’t be read', error),
    )
  })
}

async function resume(database: Database, context: ShopContext): Promise<void> {
  // What still waits there is of the shop before.
  for (const useQueue of Object.values(QUEUES)) useQueue.getState().consumeAll()
  for (const noted of (await readLastingValues(database, keyOf(context))).values()) {
    const { original } = notedSchema.parse(noted)
    const { table, billNo } = original
    const bill = { tenantId: context.tenantId, billNo }
    const document = await findLatestHeaderByBillNo(database, table, bill)
    // The device was emptied for another user: a later start may have it again.
    if (!document) continue
    if (isDocumentTerminalCancelled(document)) QUEUES[table].getState().pushStored(noted)
    else await forgetReopening({ original })
  }
}

async function note({ original }: Reopening, value: Reopening | undefined): Promise<void> {
  const { shopContext } = useCartStore.getState()
  if (!original || !shopContext) return
  await writeLastingValues(getDatabase(), [[keyOf(shopContext, original.billNo), value]])
}

function keyOf(context: ShopContext, billNo = ''): string {
  return `${keptCartsPrefix(context)}reopened:${billNo}`
}

/**
 * Between the document that is written and the cart that is emptied, the application may end. What the document was
 * made of is therefore noted first: such lines don't come back, or the goods would be sold twice.
 */

import type { Database } from '@nozbe/watermelondb'
import { z } from 'zod'
import { recordsOf } from '../../../database/models'
import { readLastingValue, writeLastingValues } from '../../../database/objectLayer/lastingValues'
import { findLatestHeaderByBillNo, findOptionalById } from '../../../database/queries/versionedRows'
import type { DocumentHeaderTable } from '../../../documents/write/documentVersion'
import type { CartScene } from '../../scenes'
import { type ShopContext, useCartStore } from './cartStore'

export const KEPT_CARTS_PREFIX = 'cart:'

const DOCUMENTS: Readonly<Record<CartScene, DocumentHeaderTable>> = {
  sales: 'sales_orders',
  salesExchangeReturn: 'sales_exchanges',
  salesExchangeOut: 'sales_exchanges',
  purchase: 'purchase_orders',
  purchaseReturn: 'purchase_returns',
  inventoryCheck: 'inventory_checks',
  inventoryTransfer: 'inventory_transfers',
}

const noteSchema = z.object({
  billNo: z.string().optional(),
  parkedOrderId: z.string().optional(),
  lineIds: z.array(z.string()),
})

type Note = z.infer<typeof noteSchema>

export function keptCartKey({ tenantId, shopId, userId }: ShopContext, scene: CartScene): string {
  return `${KEPT_CARTS_PREFIX}${tenantId}:${shopId}:${userId}:${scene}`
}

/** To be awaited before the document with this number is written. */
export function noteCartDocument(
  database: Database,
  billNo: string,
  ...scenes: readonly CartScene[]
): Promise<void> {
  return writeNotes(database, { billNo }, scenes)
}

/** To be awaited before the sale is parked under this id. */
export function noteParkedSale(database: Database, parkedOrderId: string): Promise<void> {
  return writeNotes(database, { parkedOrderId }, ['sales'])
}

async function writeNotes(
  database: Database,
  written: Omit<Note, 'lineIds'>,
  scenes: readonly CartScene[],
): Promise<void> {
  const { shopContext, carts } = useCartStore.getState()
  if (!shopContext) return
  await writeLastingValues(
    database,
    scenes.map((scene) => [noteKey(shopContext, scene), { ...written, lineIds: carts[scene].ids }]),
  )
}

/** Empty as long as the document was not written after all. */
export async function readWrittenLineIds(
  database: Database,
  context: ShopContext,
  scene: CartScene,
): Promise<ReadonlySet<string>> {
  const { data: note } = noteSchema.safeParse(
    await readLastingValue(database, noteKey(context, scene)),
  )
  const isWritten = note && (await findWritten(database, note, context.tenantId, scene))
  return new Set(isWritten ? note.lineIds : [])
}

function findWritten(
  database: Database,
  { billNo = '', parkedOrderId }: Note,
  tenantId: string,
  scene: CartScene,
): Promise<object | undefined> {
  return parkedOrderId
    ? findOptionalById(recordsOf(database, 'sales_drafts'), parkedOrderId)
    : findLatestHeaderByBillNo(database, DOCUMENTS[scene], { tenantId, billNo })
}

function noteKey(context: ShopContext, scene: CartScene): string {
  return `${keptCartKey(context, scene)}:written`
}

/**
 * Between the document that is written and the cart that is emptied, the application may end. What the document was
 * made of is therefore noted first: such lines don't come back, or the goods would be sold twice. Goods that come in
 * meanwhile wait, or they would be emptied out unsold.
 */

import { ValidationError } from '@corvane/shared/records'
import type { DocumentHeaderTable } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import isEqual from 'fast-deep-equal'
import { z } from 'zod'
import { recordsOf } from '../../../database/models'
import { writeLastingValues } from '../../../database/objectLayer/lastingValues'
import { findLatestHeaderByBillNo, findOptionalById } from '../../../database/queries/versionedRows'
import type { CartItem } from '../../line'
import { calculateSceneCartLineAmount } from '../../pricing/amounts'
import { ALL_CART_SCENES, type CartScene } from '../../scenes'
import { getCartSceneItems, type ShopContext, useCartStore } from './cartStore'

export const KEPT_CARTS_PREFIX = 'cart:'

/** What a cart of the scene becomes. */
export const SCENE_DOCUMENTS: Readonly<Record<CartScene, DocumentHeaderTable>> = {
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

/** Begins the keys of all that is kept of the user's carts in this shop. */
export function keptCartsPrefix({ tenantId, shopId, userId }: ShopContext): string {
  return `${KEPT_CARTS_PREFIX}${tenantId}:${shopId}:${userId}:`
}

export function keptCartKey(context: ShopContext, scene: CartScene): string {
  return `${keptCartsPrefix(context)}${scene}`
}

/** What becomes of the carts: a document with this number, or a sale that is parked under this id. */
type WrittenAs = Omit<Note, 'lineIds'>

let writing: Promise<unknown> = Promise.resolve()

/** Until then nobody knows which document is open: the write may fail. */
export function untilCartsAreWritten(): Promise<unknown> {
  return writing
}

/**
 * Another answer for each document of a scene. Goods on their way into a cart ask for it: while a
 * document is written, they are for the next one.
 */
export async function readOpenDocument(scene: CartScene): Promise<string> {
  await untilCartsAreWritten()
  const { shopContext, finished } = useCartStore.getState()
  return `${shopContext && keptCartKey(shopContext, scene)}:${finished[scene] ?? 0}`
}

/** `carts` are the lines as they were read for the document, which `write` writes. */
export function writeCarts<Written>(
  database: Database,
  writtenAs: WrittenAs,
  carts: { readonly [Scene in CartScene]?: readonly CartItem[] },
  write: () => Promise<Written>,
): Promise<Written> {
  const run = async () => {
    const scenes = ALL_CART_SCENES.filter((scene) => carts[scene])
    // Somebody may have gone on while the user was asked something.
    if (
      !scenes.every((scene) => isEqual(goodsOf(carts[scene]), goodsOf(getCartSceneItems(scene))))
    ) {
      throw new ValidationError('商品刚刚有改动，请核对后再提交')
    }
    await noteCarts(database, writtenAs, scenes)
    const written = await write()
    useCartStore.getState().finishScenes(...scenes)
    return written
  }
  const result = run()
  writing = result.catch(() => undefined)
  return result
}

function goodsOf(lines: readonly CartItem[] = []) {
  return lines.map((line) => [line.id, line.quantity, calculateSceneCartLineAmount(line)])
}

export async function noteCarts(
  database: Database,
  writtenAs: WrittenAs,
  scenes: readonly CartScene[],
): Promise<void> {
  const { shopContext, carts } = useCartStore.getState()
  if (!shopContext) return
  await writeLastingValues(
    database,
    scenes.map((scene) => [
      noteKey(shopContext, scene),
      { ...writtenAs, lineIds: carts[scene].ids },
    ]),
  )
}

/** Of the note as it was stored. Empty as long as the document was not written after all. */
export async function findWrittenLineIds(
  database: Database,
  storedNote: unknown,
  { tenantId }: ShopContext,
  scene: CartScene,
): Promise<ReadonlySet<string>> {
  const { data: note } = noteSchema.safeParse(storedNote)
  const isWritten = note && (await findWritten(database, note, tenantId, scene))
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
    : findLatestHeaderByBillNo(database, SCENE_DOCUMENTS[scene], { tenantId, billNo })
}

export function noteKey(context: ShopContext, scene: CartScene): string {
  return `${keptCartKey(context, scene)}:written`
}

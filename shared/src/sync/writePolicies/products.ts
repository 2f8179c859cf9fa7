/** Who may write products, their SKUs and their supplier prices. */

import { ownValue } from '../rows/ownValue'
import {
  allow,
  allowBy,
  deny,
  marksDeleted,
  readWriteText,
  type SyncWriteDecision,
  type SyncWriteRequest,
} from './decision'

/**
 * The kind a write is judged as, which may differ from the operation it was sent with: an update
 * whose record is marked deleted counts as a delete.
 */
type ProductWrite = 'create' | 'update' | 'disable' | 'delete'
type Decisions = Readonly<Record<ProductWrite, SyncWriteDecision>>

/**
 * Any one of the last three rights is enough, so an editor or buyer may remove a SKU or supplier
 * price, while a whole product needs goods.product.delete itself.
 */
const PART_DELETE = allow(
  'goods.product_table.edit_or_delete',
  'goods.product.edit',
  'goods.purchase.create',
  'goods.product.delete',
)

const SUPPLIER_PRICE_UPDATE = allow(
  'goods.product_table.update',
  'goods.product.edit',
  'goods.purchase.create',
)

const SUPPLIER_PRICES: Decisions = {
  create: allow('goods.product_table.create', 'goods.product.create', 'goods.purchase.create'),
  update: SUPPLIER_PRICE_UPDATE,
  disable: SUPPLIER_PRICE_UPDATE,
  delete: PART_DELETE,
}

/**
 * Adds sales.create to the rights that supplier prices accept, so a seller may change a SKU but
 * not its supplier prices.
 */
const SKU_UPDATE = allow(
  'goods.product_table.update',
  'goods.product.edit',
  'goods.purchase.create',
  'sales.create',
)

const DECISIONS: Readonly<Record<string, Decisions>> = {
  products: {
    create: allowBy('goods.product.create'),
    update: allow('goods.product.update', 'goods.product.edit', 'goods.purchase.create'),
    disable: allowBy('goods.product.disable'),
    delete: allowBy('goods.product.delete'),
  },
  product_skus: {
    create: allow(
      'goods.product_table.create',
      'goods.product.create',
      'goods.purchase.create',
      'sales.create',
    ),
    update: SKU_UPDATE,
    disable: SKU_UPDATE,
    delete: PART_DELETE,
  },
  product_suppliers: SUPPLIER_PRICES,
  product_sku_suppliers: SUPPLIER_PRICES,
}

/** Product rows are never removed: a version marked deleted takes their place. */
export function productWritePolicy(request: SyncWriteRequest): SyncWriteDecision {
  // A deletion has to come as a create or update whose record carries the mark. An update with
  // eventType 'deleted' gets past this line and asks for goods.product.delete.
  if (request.operation === 'delete') return deny('no_policy')
  return ownValue(DECISIONS, request.table)?.[kindOfWrite(request)] ?? deny('no_policy')
}

function kindOfWrite(request: SyncWriteRequest): ProductWrite {
  const { table, operation = 'create', record, changes } = request
  const eventType = readWriteText(record, 'eventType')
  // For a product itself 'archived' is no deletion, so such a row goes on to the checks below.
  const archived = eventType === 'archived' && table !== 'products'
  // Has to come before the look at the operation, or a create carrying a deletion mark would need
  // only the right to create.
  if (eventType === 'deleted' || archived || marksDeleted(record)) return 'delete'
  if (operation === 'create') return 'create'
  // Whoever buys goods that are off sale already doesn't take them off it.
  if (changes && !changes.includes('status')) return 'update'
  // Reached without a list of changes too, so a record that says inactive then counts as a disable
  // even if its status stayed the same.
  const status = readWriteText(record, 'status')
  return status === 'inactive' || status === 'disabled' ? 'disable' : 'update'
}

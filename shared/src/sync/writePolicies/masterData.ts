/** Who may write the shop's partners, dictionaries and parked sales. */

import { ownValue } from '../rows/ownValue'
import {
  allow,
  allowBy,
  deny,
  marksDeleted,
  readWriteText,
  type SyncWriteDecision,
  type SyncWriteOperation,
  type SyncWriteRequest,
} from './decision'

/** Marks the update of a deleted customer who comes back while being entered anew. */
export const CUSTOMER_CREATE_FLOW_RESTORE_ACTION = 'customer_create_flow_restore'

/**
 * Every table must settle all three operations, so a forbidden one needs an explicit refusal, as
 * updating a parked sale has.
 */
type Decisions = Readonly<Record<SyncWriteOperation, SyncWriteDecision>>

/** Colours and sizes turn up while buying and selling, so whoever does that may add them. */
const SPEC_MASTER: Decisions = {
  create: allow(
    'goods.spec_master.create_for_business',
    'goods.spec_master.create',
    'goods.purchase.create',
    'sales.create',
  ),
  update: allowBy('goods.spec_master.edit'),
  delete: allowBy('goods.spec_master.delete'),
}

const PRODUCT_DICTIONARY: Decisions = {
  create: allowBy('goods.product.create'),
  update: allowBy('goods.product.edit'),
  delete: allowBy('goods.product.delete'),
}

/**
 * Either right is enough, for adding as well as changing a conversion; deleting one is decided
 * separately below.
 */
const PACK_UNIT_WRITE = allow(
  'goods.product_unit_conversion.write',
  'goods.product.create',
  'goods.product.edit',
)

/**
 * A table missing here is refused for every operation. In customer_tags the create entry has to
 * follow the spread, or the general customer.edit decision would overwrite it.
 */
const DECISIONS: Readonly<Record<string, Decisions>> = {
  customers: {
    create: allowBy('customer.create'),
    update: allowBy('customer.edit'),
    delete: allowBy('customer.delete'),
  },
  suppliers: everyWrite(allowBy('goods.purchase.manage_supplier')),
  colors: SPEC_MASTER,
  sizes: SPEC_MASTER,
  product_unit_conversions: {
    create: PACK_UNIT_WRITE,
    update: PACK_UNIT_WRITE,
    delete: allowBy('goods.product.delete'),
  },
  brands: PRODUCT_DICTIONARY,
  product_categories: PRODUCT_DICTIONARY,
  member_levels: everyWrite(allowBy('customer.edit')),
  customer_tags: {
    ...everyWrite(allowBy('customer.edit')),
    create: allow('customer_tag.create_for_business', 'customer.create', 'customer.edit'),
  },
  warehouse_locations: {
    create: allowBy('goods.warehouse_location.create'),
    update: allowBy('goods.warehouse_location.edit'),
    delete: allowBy('goods.warehouse_location.delete'),
  },
  sales_drafts: {
    create: allow('sales_draft.create', 'sales.create'),
    update: deny('sales_draft_immutable'),
    delete: allow('sales_draft.delete', 'sales.create'),
  },
}

export function masterDataWritePolicy({
  table,
  operation = 'create',
  record,
}: SyncWriteRequest): SyncWriteDecision {
  // A deletion may arrive as an update that marks the row deleted. It is judged as a deletion, so
  // such an update of a customer takes customer.delete, not customer.edit.
  const write = marksDeleted(record) ? 'delete' : operation
  // Uses the operation worked out above, so a row marked deleted can't pass as a restored one. A
  // true restore is open to those who may create customers, though an ordinary update needs
  // customer.edit.
  if (table === 'customers' && write === 'update' && restoresCustomer(record)) {
    return allow(CUSTOMER_CREATE_FLOW_RESTORE_ACTION, 'customer.create', 'customer.edit')
  }
  return ownValue(DECISIONS, table)?.[write] ?? deny('no_policy')
}

function restoresCustomer(record: SyncWriteRequest['record']): boolean {
  return readWriteText(record, 'syncWriteAction') === CUSTOMER_CREATE_FLOW_RESTORE_ACTION
}

/**
 * For tables where one decision covers all three operations; customer_tags spreads the result and
 * replaces one of them.
 */
function everyWrite(decision: SyncWriteDecision): Decisions {
  return { create: decision, update: decision, delete: decision }
}

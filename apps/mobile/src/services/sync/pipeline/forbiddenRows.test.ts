/*
 * Checks which unsent rows findForbiddenRows takes away when the server refuses some of them, and
 * which are kept on both sides. One fixed set of changes serves every case; only the refused ids
 * differ, and each is given the code for a lacking permission.
 */
import type { SyncRecord } from '@corvane/shared/sync'
import { expect, it } from 'vitest'
import { findForbiddenRows } from './forbiddenRows'

const created = (...records: readonly SyncRecord[]) => {
  return {
    created: records.map((record) => ({ ...record, _status: 'created' })),
    updated: [],
    deleted: [],
  }
}
const saleOf = (id: string) => ({ id, bill_no: id, customer_id: 'wang' })
/**
 * The line hangs on its sale by bill_no and on the SKU by its business_id, "purple", not by its
 * id.
 */
const lineOf = (id: string, order: string) => ({ id, bill_no: order, sku_business_id: 'purple' })

/** Two sales of a new colour to a customer whose phone was changed. */
const CHANGES = {
  customers: { created: [], updated: [{ id: 'wang', _status: 'updated' }], deleted: [] },
  colors: created({ id: 'colour' }),
  product_skus: created({ id: 'sku', business_id: 'purple', color_id: 'colour' }),
  sales_orders: created(saleOf('SO1'), saleOf('SO2')),
  sales_order_details: created(lineOf('line1', 'SO1'), lineOf('line2', 'SO2')),
}
const SALES = ['SO1', 'SO2', 'line1', 'line2']

// After the name come the refused ids, those leaving and those shared. With SO1 refused, SO2 still
// needs the colour and the SKU, so they are shared. The customer is only changed, not new, and
// appears in neither list.
it.each([
  ['a sale', ['SO1'], ['SO1', 'line1'], ['colour', 'sku']],
  ['both sales', ['SO1', 'SO2'], ['colour', 'sku', 'wang', ...SALES], []],
  ['what both stand on', ['sku'], ['colour', 'sku', 'wang', ...SALES], []],
  ['a change of the customer', ['wang'], [], []],
  ['one sale and the change', ['SO2', 'wang'], ['SO2', 'line2'], ['colour', 'sku']],
])(
  'with the refusal of %s goes what can’t do without it, and nothing else',
  (_, refused, leaving, shared) => {
    const found = findForbiddenRows(CHANGES, ({ id }) =>
      refused.includes(id) ? 'E_SYNC_PERMISSION_DENIED' : undefined,
    )
    const idsOf = (rows: typeof found.leaving) => [...new Set(rows.map(({ id }) => id))].sort()
    expect([idsOf(found.leaving), idsOf(found.shared)]).toEqual([[...leaving].sort(), shared])
  },
)

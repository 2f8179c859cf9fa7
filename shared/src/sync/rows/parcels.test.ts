/*
 * Drives sendInParts with a fake server that records or answers each part, and checks what was
 * sent and what came back as left over. The batches give every row its own id, so a letter and a
 * number are enough to trace a row from the batch into its part. Between them the tests cover the
 * size of parts, waiting after a held row, and rows that must share a parcel.
 */
import { expect, it } from 'vitest'
import type { SyncChanges, SyncRecord } from '../protocol/protocol'
import { sendInParts } from './parcels'
import { listRowIds } from './rowIds'

const SALES = 900

/** Sales of two rows, every third to a new customer who comes back at the end. */
function writeSales(): SyncChanges {
  // Sales 3 and 897 both name C3, since 900 - 897 = 3. With 300 customers and 900 movements the
  // batch has 2,100 rows, far above the 500 asked for in one part.
  const numbers = Array.from({ length: SALES }, (_, number) => number)
  const customers = numbers.filter((number) => number % 3 === 0)
  const customerOf = (number: number) => `C${number < SALES / 2 ? number : SALES - number}`
  return {
    customers: created(customers.map((number) => ({ id: `C${number}` }))),
    sales_orders: created(
      numbers.map((number) => ({
        id: `S${number}`,
        bill_no: `SO${number}`,
        customer_id: customerOf(number),
      })),
    ),
    stock_movements: created(
      numbers.map((number) => ({
        id: `M${number}`,
        reference_type: 'sales',
        reference_no: `SO${number}`,
      })),
    ),
  }
}

/**
 * writeSales stands above this constant but runs inside the tests, when it is already set.
 */
const created = (records: SyncRecord[]) => ({ created: records, updated: [], deleted: [] })
/**
 * A part holds no entry for a table without rows in it, hence the empty list.
 */
const idsOf = (changes: SyncChanges | undefined, table: string) =>
  (changes?.[table]?.created ?? []).map(({ id }) => id)

it('much is sent in parts: documents whole, and new customers with their first sale', async () => {
  const changes = writeSales()
  const parts: SyncChanges[] = []
  const left = await sendInParts(changes, 500, async (part) => {
    parts.push(part)
    return { heldIds: {}, missingIds: {} }
  })
  expect(left).toEqual({})
  expect(parts.length).toBeGreaterThan(1)
  const known = new Set<unknown>()
  for (const part of parts) {
    // Customers of the same part are noted before its sales are looked at, because arriving
    // together is early enough.
    for (const id of idsOf(part, 'customers')) known.add(id)
    const sold = idsOf(part, 'sales_orders').map((id) => id.slice(1))
    expect(idsOf(part, 'stock_movements').map((id) => id.slice(1))).toEqual(sold)
    for (const { customer_id } of part.sales_orders?.created ?? []) {
      // Two of three early sales name somebody outside the batch, such as C1, for whom there is
      // nothing to check.
      if (idsOf(changes, 'customers').includes(String(customer_id)))
        expect(known).toContain(customer_id)
    }
  }
  for (const table of Object.keys(changes)) {
    // Comparing the sorted lists shows a lost row as well as one sent twice.
    const sent = parts.flatMap((part) => idsOf(part, table))
    expect(sent.sort()).toEqual(idsOf(changes, table).sort())
  }
})

it('what names a customer who was not taken waits', async () => {
  let sent = 0
  const left = await sendInParts(writeSales(), 500, async () => ({
    heldIds: sent++ === 0 ? { customers: ['C3'] } : {},
    missingIds: {},
  }))
  // C3 is held in the answer to the first part, with which S3 has already gone. S897 names C3
  // later, so it stays behind together with its movement.
  expect(idsOf(left, 'sales_orders')).toEqual([`S${SALES - 3}`])
  expect(idsOf(left, 'stock_movements')).toEqual([`M${SALES - 3}`])
})

it('a removed product goes with all documents about it, and renamed colours together', async () => {
  const line = (id: string, billNo: string, productId: string) => ({
    id,
    bill_no: billNo,
    product_business_id: productId,
  })
  const changes: SyncChanges = {
    products: { created: [], updated: [], deleted: ['P1', 'P2'] },
    product_skus: created([{ id: 'K3', product_business_id: 'P3' }]),
    colors: { created: [], updated: [{ id: 'C1' }, { id: 'C2' }, { id: 'C3' }], deleted: [] },
    sales_order_details: created([
      line('S1', 'SO1', 'P1'),
      line('S3', 'SO3', 'P3'),
      line('S4', 'SO4', 'P3'),
      line('S2', 'SO2', 'P2'),
    ]),
    inventory_check_details: created([line('I1', 'IC1', 'P1'), line('I2', 'IC1', 'P2')]),
  }
  // With a limit of 1 no two parcels share a part, so each entry is one parcel. Ids are sorted
  // within it, while the order of parcels counts.
  const parcels: (readonly string[])[] = []
  await sendInParts(changes, 1, async (part) => {
    parcels.push(Object.values(listRowIds(part)).flat().sort())
    return { heldIds: {}, missingIds: {} }
  })
  // S1 names P1, P1 brings the stocktake IC1, its line I2 names P2, and P2 brings S2. P3 is not
  // removed, so S3 and S4 stay apart.
  expect(parcels).toEqual([
    ['I1', 'I2', 'P1', 'P2', 'S1', 'S2'],
    ['S3'],
    ['S4'],
    ['K3'],
    ['C1', 'C2', 'C3'],
  ])
})

/*
 * Pushes transfers between shops together with their stock movements, and checks that goods leave
 * and enter only the shops that the transfer allows. `makeTransfer` writes the header, `move` and
 * `goThrough` the movements, and `voidOf` turns a stored transfer into its cancelled version with
 * the movements reversed. Each test makes its own manager, so the bill number TRF1 can be used
 * again and whole tables can be compared.
 */
import { generateId } from '@corvane/shared/catalog'
import type { SyncRecord } from '@corvane/shared/sync'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Caller } from '../../accounts/caller'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import { makeCaller, makeMovement, makeRow, nextVersion, pushOf } from '../testRows'

let server: TestDatabase

beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

const TARGET = generateId()
const THIRD = generateId()
const SKU = generateId()

/**
 * By default three pieces go from the caller's shop to `TARGET`. The given fields come last and so
 * replace these.
 */
function makeTransfer(caller: Caller, fields: Partial<SyncRecord> = {}): SyncRecord {
  return makeRow(caller, {
    shopId: caller.shopId,
    billNo: 'TRF1',
    sequence: 1,
    eventType: 'created',
    isLatest: true,
    eventId: generateId(),
    billDate: 2_000,
    sourceShopId: caller.shopId,
    targetShopId: TARGET,
    status: 'confirmed',
    totalQuantity: 3,
    totalLines: 1,
    operatedBy: caller.userId,
    ...fields,
  })
}

/** Of three pieces unless said otherwise. */
const move = (caller: Caller, shopId: string, quantity: number, fields: object = {}) =>
  makeMovement(caller, 'TRF1', {
    shopId,
    skuBusinessId: SKU,
    type: quantity < 0 ? 'transfer_out' : 'transfer_in',
    referenceType: 'inventory_transfer',
    quantity,
    ...fields,
  })

/**
 * The two halves of one transfer: -3 in the caller's shop and 3 in `TARGET`, which add up to
 * nothing.
 */
const goThrough = (caller: Caller) => [move(caller, caller.shopId, -3), move(caller, TARGET, 3)]

it('a transfer brings goods into the other shop, and voiding it brings them back', async () => {
  const manager = makeCaller()
  const transfer = makeTransfer(manager)
  const request = pushOf({ inventory_transfers: [transfer], stock_movements: goThrough(manager) })
  expect(await server.push(manager, request)).toMatchObject({ conflicts: [], heldIds: {} })
  expect(await server.push(manager, voidOf(manager, transfer, 3))).toMatchObject({ conflicts: [] })
  const movements = await server.readTable(manager, 'stock_movements')
  // `sort` without a comparator compares as text, which is enough here because '-3' comes before
  // '3'. Both pairs must remain: voiding adds movements and removes none.
  expect(movements.map(({ quantity }) => quantity).sort()).toEqual([-3, -3, 3, 3])
})

// Each case breaks one rule. In the first, five more pieces leave `THIRD`, which is neither source
// nor target. In the second, source and target are swapped while the transfer itself still belongs
// to the caller's shop. In the third the header is as usual but the signs of the movements are
// turned round. The rows are built by functions, as the caller exists only once the test runs.
it.each<[string, (caller: Caller) => readonly [SyncRecord, readonly SyncRecord[]]]>([
  [
    'a shop that it does not name',
    (caller) => [makeTransfer(caller), [...goThrough(caller), move(caller, THIRD, -5)]],
  ],
  [
    'a shop in which it was not written',
    (caller) => [
      makeTransfer(caller, { sourceShopId: TARGET, targetShopId: caller.shopId }),
      [move(caller, TARGET, -3), move(caller, caller.shopId, 3)],
    ],
  ],
  [
    'the shop that is to get them',
    (caller) => [makeTransfer(caller), [move(caller, caller.shopId, 3), move(caller, TARGET, -3)]],
  ],
])('a transfer takes no goods out of %s', async (_, write) => {
  const manager = makeCaller()
  const [transfer, movements] = write(manager)
  const request = pushOf({ inventory_transfers: [transfer], stock_movements: [...movements] })
  const { conflicts } = await server.push(manager, request)
  // A single conflict, reported on the transfer itself though the movements are at fault.
  expect(conflicts).toMatchObject([{ recordId: transfer.id, code: 'E_SYNC_SHOP_MISMATCH' }])
  // The movements that would have been right on their own are not stored either.
  expect(await server.readTable(manager, 'stock_movements')).toEqual([])
})

it('voiding a transfer takes back no more than it has brought', async () => {
  const manager = makeCaller()
  const transfer = makeTransfer(manager)
  await server.push(
    manager,
    pushOf({ inventory_transfers: [transfer], stock_movements: goThrough(manager) }),
  )
  // Three pieces were brought and thirty are to go back, which would take 27 out of `TARGET` that
  // never came with this transfer.
  const { conflicts } = await server.push(manager, voidOf(manager, transfer, 30))
  expect(conflicts).toMatchObject([{ code: 'E_SYNC_SHOP_MISMATCH' }])
  // Only the first pair is left, so nothing of the refused void was written.
  expect(await server.readTable(manager, 'stock_movements')).toHaveLength(2)
})

/**
 * The number of pieces is free, so that a test can void more than was moved.
 */
function voidOf(caller: Caller, transfer: SyncRecord, pieces: number) {
  const { next, retired } = nextVersion(caller, transfer, {
    eventType: 'cancelled',
    status: 'cancelled',
    cancelledAt: 3_000,
    cancelledBy: caller.userId,
  })
  // Spread last in `move`, this replaces the reference type of an ordinary transfer. The type
  // still follows the sign, so the pieces go out of `TARGET`.
  const isVoid = { referenceType: 'inventory_transfer_cancellation' }
  const movements = [
    move(caller, TARGET, -pieces, isVoid),
    move(caller, caller.shopId, pieces, isVoid),
  ]
  // The cancelled version is sent as a new row, and the earlier one as a change to the row that is
  // stored.
  return pushOf(
    { inventory_transfers: [next], stock_movements: movements },
    { inventory_transfers: [retired] },
  )
}

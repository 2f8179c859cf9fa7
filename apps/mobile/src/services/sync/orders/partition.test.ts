/*
 * Checks how conflicts about sales are told apart: first the facts read from the local row and the
 * server's head, then the kind derived from them, and last the sorting of several conflicts at
 * once. Each test gets a fresh shop and builds its conflicts from the heads really stored there.
 * Kind and partition are separate answers and can differ for the same conflict.
 */
import type { SyncConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { buildOrderConflictFacts, classifyOrderIntentKind } from './facts'
import { normalizeOrderRenumberCase, partitionOrderConflictsByResolver } from './partition'
import { openTestShop, sell, settleOrders, TENANT, voidOrder } from './testOrders'
import { addVersion, conflictOn, headOf } from './testVersions'

let database: Database
beforeEach(async () => {
  database = await openTestShop()
})

/** The server has another version, or another sale, under the same number. */
async function clashOn(billNo: string, localRecord?: object): Promise<SyncConflict> {
  // A sequence conflict carries the server's row as `serverLatestRecord`, so the head is moved
  // there. When a local record is given, the id "unknown" finds no stored row, and the facts have
  // to come from that snapshot.
  const { serverHead, ...conflict } = conflictOn(await headOf(database, billNo), { id: 'theirs' })
  return {
    ...conflict,
    type: 'sequence_conflict',
    serverMaxSequence: 1,
    serverLatestRecord: serverHead,
    ...(localRecord && { recordId: 'unknown', localRecord: { ...localRecord } }),
  }
}

describe('a sale clashes with another of the same number', () => {
  // A sure collision needs sequence 1, the event "created" and a status other than "synced";
  // "updated" will do. Without an event it's only ambiguous, and then the status must be exactly
  // "created".
  it.each<{ when: string; localRecord?: object; facts: object }>([
    { when: 'it was made here', facts: { isLocalCreateCollision: true, tenantId: TENANT } },
    {
      when: 'its row is gone but came with the conflict',
      localRecord: { eventType: 'created', sequence: 1, _status: 'updated' },
      facts: { isLocalCreateCollision: true },
    },
    {
      when: 'perhaps, for all that is known of its row',
      localRecord: { sequence: 1, _status: 'created' },
      facts: { isLocalCreateCollision: false, isAmbiguousCreateCollision: true },
    },
    {
      when: 'not when the server has it',
      localRecord: { eventType: 'created', sequence: 1, _status: 'synced' },
      facts: { isLocalCreateCollision: false, isAmbiguousCreateCollision: false },
    },
  ])('$when', async ({ localRecord, facts }) => {
    await sell(database, 'SO1')
    const conflict = await clashOn('SO1', localRecord)
    expect(await buildOrderConflictFacts(database, conflict)).toMatchObject(facts)
  })

  it('and can go on under a new one, which a change of a known sale cannot', async () => {
    await sell(database, 'SO1')
    const renumbered = { table: 'sales_orders', billNo: 'SO1', tenantId: TENANT }
    const clash = await clashOn('SO1')
    expect(await normalizeOrderRenumberCase(database, clash)).toMatchObject(renumbered)
    // The head is now a later version, no longer the creation, so a new number is out of the
    // question.
    await addVersion(database, 'SO1')
    const change = await clashOn('SO1')
    expect(await normalizeOrderRenumberCase(database, change)).toBeUndefined()
  })

  it('and is not voided because that one was', async () => {
    await sell(database, 'SO1')
    // The head counts as cancelled, but the sale was created here under the same number, and that
    // collision outweighs the cancellation.
    const voided = { ...(await clashOn('SO1')), serverLatestRecord: { status: 'cancelled' } }
    expect(await classifyOrderIntentKind(database, voided)).toBe('order')
  })
})

it('a change of a sale that was voided elsewhere gives way to the voiding', async () => {
  await sell(database, 'SO1', 'server')
  const cancelled = { status: 'cancelled' }
  const conflict = conflictOn(await addVersion(database, 'SO1'), cancelled)
  // The local row isn't cancelled, so no special case applies; the kind comes from the server's
  // status in the facts.
  expect(await classifyOrderIntentKind(database, conflict)).toBe('terminalCancel')
  const { partition } = await partitionOrderConflictsByResolver(database, [conflict])
  // The partition still puts it under `order`, unlike the kind above, because only a sale
  // cancelled on both sides goes to `terminalCancel`.
  expect(partition.order).toEqual([conflict])
  // The status of a version says more than the event that wrote it.
  const completed = { status: 'completed', eventType: 'cancelled' }
  const alive = { ...conflict, serverHead: completed }
  expect(await classifyOrderIntentKind(database, alive)).toBe('order')
})

it('conflicts about several sales are settled each in its own way', async () => {
  for (const billNo of ['SO1', 'SO2', 'SO3']) await sell(database, billNo, 'server')
  await settleOrders(database, 'REC-1', ['SO1', 'SO2'])
  await voidOrder(database, 'SO2')
  await addVersion(database, 'SO3')
  const paid = conflictOn(await headOf(database, 'SO1'), { status: 'partial' })
  // SO2 was paid as well as voided here; the cancellation on both sides decides, not the money.
  const voided = conflictOn(await headOf(database, 'SO2'), { status: 'cancelled' })
  // A conflict about a line belongs to its document's table, but linked settlements are looked for
  // on headers only, so this one stays an ordinary order.
  const line = { ...conflictOn(await headOf(database, 'SO3'), null), table: 'sales_order_details' }
  const sorted = { terminalCancel: [voided], linkedSettlement: [paid], order: [line] }
  expect(await partitionOrderConflictsByResolver(database, [line, paid, voided])).toMatchObject({
    ok: true,
    partition: sorted,
  })
  // SO1 still has unsent money, but an `init_conflict` isn't about versions, so neither special
  // case takes it. It's left unclassified and the result isn't ok, while the voided sale is sorted
  // all the same.
  const taken: SyncConflict = { ...paid, type: 'init_conflict' }
  expect(await partitionOrderConflictsByResolver(database, [voided, taken])).toMatchObject({
    ok: false,
    partition: { terminalCancel: [voided], unclassified: [taken] },
  })
})

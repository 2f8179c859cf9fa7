/*
 * Feeds hand-made conflicts to `decideIntent` and checks which repair it picks and the earliest
 * rung at which the rows may be given up. The conflicts near the top share one order where they
 * can, so that type and local facts make the difference. `intentOf` wraps a conflict with such
 * facts, and `refusal` does the same for a change that the server rejected. The last test looks at
 * which conflict of an intent leads to a new order number.
 */
import {
  buildRejectedMutationConflict,
  type RejectedMutationConflict,
  type SyncConflict,
} from '@corvane/shared/sync'
import { describe, expect, it } from 'vitest'
import { buildSingleConflictIntent, type ConflictIntent, type LocalFacts } from '../group/records'
import { decideIntent, findOrderRenumberConflict } from './decide'

const order = {
  table: 'sales_orders',
  entityType: 'order',
  entityKey: { field: 'bill_no', value: 'SO1' },
  recordId: 'row',
} as const
const numberTaken: SyncConflict = { type: 'init_conflict', ...order, serverHead: null }
const overtaken: SyncConflict = { type: 'causality_conflict', ...order, serverHead: null }
const sameNumber: SyncConflict = {
  type: 'sequence_conflict',
  ...order,
  serverMaxSequence: 1,
  serverLatestRecord: null,
}
const samePhone: SyncConflict = {
  type: 'unique_constraint_merge',
  table: 'customers',
  localId: 'row',
  serverRecord: { id: 'server' },
}
const sameCode: SyncConflict = {
  type: 'identity_conflict',
  table: 'products',
  entityType: 'product',
  entityKey: { field: 'business_id', value: 'shirt' },
  recordId: 'row',
  conflictField: 'code',
  conflictValue: 'A1',
  serverRecord: {},
}

/**
 * The facts given here replace those of the built intent altogether; leaving them out means that
 * nothing is known locally.
 */
function intentOf(conflict: SyncConflict, localFacts: LocalFacts = {}): ConflictIntent {
  return { ...buildSingleConflictIntent(conflict), localFacts }
}

function refusal(
  table: string,
  refused: Partial<RejectedMutationConflict>,
  localFacts: LocalFacts = {},
): ConflictIntent {
  // `refused` is spread after the defaults and may override them. The key's value is taken from
  // the same `refused`, so it cannot disagree with the entity key.
  const conflict = buildRejectedMutationConflict({
    table,
    recordId: 'row',
    operation: 'update',
    code: 'E_SYNC_PERMISSION_DENIED',
    ...refused,
    entityKeyValue: refused.entityKey?.value,
  })
  // Read from the finished conflict, so that the fact is right for the default `update` as well as
  // for an operation that was passed in.
  const { operation: rejectedOperation } = conflict
  return intentOf(conflict, { isRejectedMutation: true, rejectedOperation, ...localFacts })
}

describe('what becomes of a conflict, and when its rows may be given up', () => {
  // Two kinds of work on one order at once call for the composite repair. With a refusal the same
  // facts do not count, as the row about a refused creation shows.
  const paidAndEdited = { mergedOrderKind: true, mergedLinkedSettlementKind: true }
  it.each<[string, ConflictIntent, string, string]>([
    ['a customer entered twice', intentOf(samePhone), 'lwwMerge', 'L3'],
    ['a product created twice', intentOf(sameCode), 'productResolve', 'L3'],
    ['an order that others changed first', intentOf(overtaken), 'orderAcceptServer', 'L2'],
    [
      'a new order whose number is taken',
      intentOf(numberTaken, { isLocalCreateCollision: true }),
      'orderRenumber',
      'L3',
    ],
    [
      'perhaps a new order whose number is taken',
      intentOf(sameNumber, { isLocalCreateCollision: true, isAmbiguousCreateCollision: true }),
      'orderRenumber',
      'L2',
    ],
    [
      'an order paid here and changed elsewhere',
      buildSingleConflictIntent(overtaken, 'linkedSettlement'),
      'linkedSettlementRebase',
      'L3',
    ],
    [
      'an order cancelled elsewhere',
      buildSingleConflictIntent(overtaken, 'terminalCancel'),
      'terminalCancelAccept',
      'L3',
    ],
    [
      'several at once on one order',
      intentOf(overtaken, paidAndEdited),
      'compositeOrderResolution',
      'L3',
    ],
    [
      'a refused creation',
      refusal('customers', { operation: 'create' }),
      'discardRejectedCreate',
      'L2',
    ],
    [
      'a refused deletion',
      refusal('customers', { operation: 'delete' }),
      'restoreRejectedDelete',
      'L4',
    ],
    ['a refused price', refusal('products', {}), 'rollbackRejectedProductUpdate', 'L2'],
    [
      "a refused customer's name, with the right one",
      refusal('customers', { serverRecord: { id: 'row' } }),
      'restoreRejectedUpdate',
      'L2',
    ],
    ["a refused customer's name", refusal('customers', {}), 'restoreRejectedUpdate', 'L3'],
    [
      'a refused version of an order',
      refusal('sales_orders', { entityKey: order.entityKey }),
      'restoreRejectedUpdate',
      'L2',
    ],
    [
      'a refused change of a receipt',
      refusal('receipts', { entityKey: { field: 'bill_no', value: 'RCT-1' } }),
      'restoreRejectedUpdate',
      'L3',
    ],
    [
      'a refusal among other conflicts of the order, which comes first',
      refusal('sales_orders', { operation: 'create' }, paidAndEdited),
      'discardRejectedCreate',
      'L2',
    ],
    [
      'nothing that could be named',
      { ...intentOf(overtaken), conflictKeys: [] },
      'cleanupFatalIntent',
      'L2',
    ],
  ])('%s', (_, intent, action, earliestCleanupRung) => {
    // The same action can have different rungs: renumbering moves from L3 to L2 when the clash is
    // ambiguous, and a refused customer's name from L3 to L2 when the server's row came with it.
    expect(decideIntent(intent)).toMatchObject({ action, earliestCleanupRung })
  })
})

it('the order that gets another number is the one whose creation clashed', () => {
  // The clash over the creation stands last on purpose, so that picking the first candidate would
  // fail. Without the local fact the sequence conflict is chosen instead, and an order that was
  // merely overtaken yields nothing to renumber.
  const conflicts = [overtaken, sameNumber, numberTaken]
  const clashing = { ...intentOf(overtaken, { isLocalCreateCollision: true }), conflicts }
  expect(findOrderRenumberConflict(clashing)).toBe(numberTaken)
  expect(findOrderRenumberConflict({ ...clashing, localFacts: {} })).toBe(sameNumber)
  expect(findOrderRenumberConflict(intentOf(overtaken))).toBeUndefined()
})

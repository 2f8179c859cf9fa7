/*
 * Checks what taking back local work makes of version chains and ledger rows, by looking at the
 * plans alone; none of them is applied. Tests write their rows as short tuples, makeVersions turns
 * these into prepared records, and a planner decides what happens to them. For most tests outcome
 * then translates the plan into one word for each row, in the order of the rows. It finds rows by
 * object identity, so planner and outcome have to be given the same array.
 */
import type { Model } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { openTestDatabase } from '../../../database/testDatabase'
import {
  type ChainPartition,
  mergePartialIntentRollbackPartitions,
  partitionPartialIntentRows,
  planAppendOnlyOrphanConvergence,
  planDestroyCreatedRows,
  planServerWinsDiscardRows,
  planServerWinsDiscardRowsByDesChainKey,
} from './eventChain'
import type { DbMutationPlan } from './plan'

type Version = readonly [
  sequence: number,
  status: 'synced' | 'created' | 'updated' | 'deleted',
  inForce?: '*',
]

/**
 * Filled anew before each test, because the records have to belong to the collection of that
 * test's database.
 */
let makeVersions: (versions: readonly Version[], lineId?: string) => readonly Model[]
beforeEach(async () => {
  const lines = (await openTestDatabase()).get('sales_order_details')
  // The id is the line and the position, not the sequence: the first row is line0, as the error
  // messages below expect, and two versions with the same number still differ. The status comes
  // with the raw record, which allows rows that look already synced or changed without any sync.
  makeVersions = (versions, line_business_id = 'line') =>
    versions.map(([sequence, _status, inForce], index) =>
      lines.prepareCreateFromDirtyRaw({
        id: `${line_business_id}${index}`,
        _status,
        line_business_id,
        sequence,
        is_latest: inForce === '*',
      }),
    )
})

/** What becomes of each version: "gone", "synced" or still to be pushed ("kept"), in force when starred. */
function outcome(versions: readonly Model[], plan: DbMutationPlan): readonly string[] {
  // The checks have an order: destroyed comes before restored, and restored before a field update.
  // An update that doesn't put the row in force also reads as untouched.
  return versions.map((record) => {
    if (plan.destroyRecords.includes(record)) return 'gone'
    const restore = plan.syncStatusRestores?.find((entry) => entry.record === record)
    if (restore) return restore.isLatest ? 'synced *' : 'synced'
    const update = plan.fieldUpdates?.find((entry) => entry.record === record)
    return update?.assignments.isLatest ? 'kept *' : 'untouched'
  })
}

describe('when the server wins, a chain of versions', () => {
  // In the first case version 1 is known to the server and was only retired here, so it is synced
  // and in force again, while 2 and 3 were never sent and go. In the fourth, the server's own
  // version 2 is already in force, so version 1 comes back without the star: two in force would
  // break the chain.
  it.each<{ rule: string; versions: readonly Version[]; left: readonly string[] }>([
    {
      rule: 'goes back to the one that the server has',
      versions: [
        [1, 'updated'],
        [2, 'created'],
        [3, 'created', '*'],
      ],
      left: ['synced *', 'gone', 'gone'],
    },
    {
      rule: 'leaves older history alone',
      versions: [
        [1, 'synced'],
        [2, 'updated'],
        [3, 'created', '*'],
      ],
      left: ['untouched', 'synced *', 'gone'],
    },
    {
      rule: 'loses a version that was changed in place',
      versions: [[1, 'updated', '*']],
      left: ['gone'],
    },
    {
      rule: 'has one version in force when a newer one of the server is here already',
      versions: [
        [1, 'updated'],
        [2, 'created', '*'],
        [2, 'synced', '*'],
      ],
      left: ['synced', 'gone', 'untouched'],
    },
    {
      rule: 'revives one of two with the same number',
      versions: [
        [1, 'updated'],
        [1, 'updated'],
        [2, 'created', '*'],
      ],
      left: ['synced', 'synced *', 'gone'],
    },
  ])('$rule', ({ versions, left }) => {
    const rows = makeVersions(versions)
    expect(outcome(rows, planServerWinsDiscardRows(rows, 'lines'))).toEqual(left)
  })

  it('is told from those of other lines', () => {
    const change: readonly Version[] = [
      [1, 'updated'],
      [2, 'created', '*'],
    ]
    // Both lines use the numbers 1 and 2. Taken as one chain, only one of the two first versions
    // would be revived, as in the last case above.
    const rows = [...makeVersions(change, 'a'), ...makeVersions(change, 'b')]
    const plan = planServerWinsDiscardRowsByDesChainKey(rows, 'line_business_id', 'lines')
    expect(outcome(rows, plan)).toEqual(['synced *', 'gone', 'synced *', 'gone'])
    // A row without a line can't be put in any chain, so the planner throws rather than guess.
    // With an empty line the id is just the position, hence the 0 in the message.
    expect(() =>
      planServerWinsDiscardRowsByDesChainKey(makeVersions(change, ''), 'line_business_id', 'lines'),
    ).toThrow('[SyncStatusRollback] missing line_business_id on 0')
  })

  it('must not hold deleted versions', () => {
    expect(() => planServerWinsDiscardRows(makeVersions([[1, 'deleted']]), 'lines')).toThrow(
      '[DesEventChainRollback] unexpected deleted sync status in line0',
    )
  })
})

describe('when one change is taken back', () => {
  // The server knows version 1, which was retired here; 2 and 3 were added since and never sent.
  const versions: readonly Version[] = [
    [1, 'updated'],
    [2, 'created'],
    [3, 'created', '*'],
  ]
  // Joins the two halves of a partition into one plan. Without a strategy the planner's own
  // default applies, which puts the predecessor in force again.
  const takeBack = (
    { rejectedTailRows, demotedPredecessorRows }: ChainPartition,
    strategy?: 'restoreAsHistorical',
  ) =>
    mergePartialIntentRollbackPartitions(
      rejectedTailRows,
      demotedPredecessorRows,
      'lines',
      '[Test]',
      strategy,
    )

  it('the version before it is in force again, also one that was never sent', () => {
    const rows = makeVersions(versions)
    const plan = takeBack(partitionPartialIntentRows(rows, () => true))
    // Only version 3 goes. Version 2 gets in force through a field update and not a status
    // restore, so it is still to be pushed; version 1 is synced but stays history.
    expect(outcome(rows, plan)).toEqual(['synced', 'kept *', 'gone'])
  })

  it('for a later one of the server, what it retired stays history', () => {
    const rows = makeVersions(versions)
    const plan = takeBack(
      partitionPartialIntentRows(rows, () => true),
      'restoreAsHistorical',
    )
    // The server's later version takes the place at the top, so version 2, which the server never
    // had, goes along with 3. Version 1 is restored without the star.
    expect(outcome(rows, plan)).toEqual(['synced', 'gone', 'gone'])
  })

  it('a version changed in place is a fault', () => {
    const partition = partitionPartialIntentRows(makeVersions([[1, 'updated', '*']]), () => true)
    // No earlier version holds the old values, so destroying or restoring this row by itself would
    // be wrong; the planner stops and names it.
    expect(() => takeBack(partition)).toThrow(
      '[Test] unexpected updated latest row in lines:tail/line0',
    )
  })
})

describe('a ledger row that is taken back', () => {
  it('goes when the server never had it, and must not have been changed', () => {
    const rows = makeVersions([
      [1, 'synced'],
      [1, 'created'],
    ])
    // The two rows share a number, but only the status counts: the synced one belongs to the
    // server and is left alone.
    expect(outcome(rows, planDestroyCreatedRows(rows, 'flows'))).toEqual(['untouched', 'gone'])
    expect(() => planDestroyCreatedRows(makeVersions([[1, 'updated']]), 'flows')).toThrow(
      '[SyncStatusRollback] unexpected updated side-effect row in flows/line0',
    )
  })

  it('is marked deleted without a word to the server when it was sent twice', () => {
    const rows = makeVersions([
      [1, 'created'],
      [1, 'synced'],
    ])
    const [created, record] = rows
    // The whole plan is compared, because outcome would call the second row synced and not show
    // that it is marked deleted. The status restore for the same record is what keeps that mark
    // from being pushed.
    expect(planAppendOnlyOrphanConvergence(rows, 'flows')).toEqual({
      destroyRecords: [created],
      restoreRaws: [],
      fieldUpdates: [{ record, assignments: { isDeleted: true } }],
      syncStatusRestores: [{ record }],
    })
    expect(() => planAppendOnlyOrphanConvergence(makeVersions([[1, 'updated']]), 'flows')).toThrow(
      '[AppendOnlyOrphanConvergence] unexpected updated append-only orphan in flows/line0',
    )
  })
})

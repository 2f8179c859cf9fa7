/*
 * Stores an opening balance correction as two rows, a flow and a log entry that refers to it, and
 * has it discarded after a conflict. Whichever of the two rows the conflict names, both must go
 * and the user must be told once. If either row is already synced, or the flow is of another kind,
 * the call must fail and leave both rows in place. The database is opened anew before each test,
 * so the row counts start from zero.
 */
import type { RejectedMutationConflict } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import type { StoredRow } from '../../../database/schema/tables'
import { storeRows } from '../../../database/testDatabase'
import { readDiscardedWork } from '../discardedWork'
import { openTestShop, TENANT } from '../orders/testOrders'
import { discardOpeningBalanceAdjustment } from './openingBalance'

let database: Database
beforeEach(async () => {
  database = await openTestShop()
})

/**
 * Here recordId is the flow's own id, which is also the id of the correction.
 */
const ofFlow: RejectedMutationConflict = {
  type: 'rejected_mutation',
  operation: 'create',
  code: 'E_SYNC_OPENING_BALANCE_STALE',
  table: 'partner_ar_flows',
  recordId: 'flow',
}
/**
 * Here recordId is the log entry's, so the flow can only be found through resourceId in the local
 * record.
 */
const ofLog: RejectedMutationConflict = {
  ...ofFlow,
  table: 'operation_logs',
  recordId: 'log',
  localRecord: { resourceId: 'flow' },
}

/**
 * By default the two rows form a correction that may be discarded. Overrides are spread last, so a
 * test changes just the field that should prevent it.
 */
function correctBalance(
  flow: Partial<StoredRow<'partner_ar_flows'>> = {},
  log: Partial<StoredRow<'operation_logs'>> = {},
): Promise<void> {
  // The status 'created' marks rows that exist on this device and have not been sent.
  const own = { tenant_id: TENANT, _status: 'created' } as const
  const reference_type = 'opening_balance_correction'
  const resource = { resource_type: 'opening_balance_adjustment', resource_id: 'flow' }
  return storeRows(database, {
    partner_ar_flows: [{ ...own, id: 'flow', reference_type, ...flow }],
    operation_logs: [{ ...own, id: 'log', ...resource, ...log }],
  })
}

async function countRows(): Promise<number> {
  const tables = ['partner_ar_flows', 'operation_logs']
  const counts = await Promise.all(tables.map((table) => database.get(table).query().fetchCount()))
  return counts.reduce((sum, count) => sum + count)
}

describe('a refused correction of an opening balance', () => {
  it.each([
    ['flow', ofFlow],
    ['log entry', ofLog],
  ])(
    'goes as a whole, and not without a word, when the server names its %s',
    async (_, conflict) => {
      // Gives the partner a name, which the notice about the discarded work is expected to show.
      await storeRows(database, { customers: [{ id: 'wang', name: '王姐' }] })
      await correctBalance({ partner_type: 'customer', partner_id: 'wang' })
      await discardOpeningBalanceAdjustment(database, conflict)
      expect(await countRows()).toBe(0)
      const told = [{ what: 'change', table: 'partner_ar_flows', name: '王姐' }]
      // Two rows are gone, but there is a single notice, and it speaks of the flow.
      expect(await readDiscardedWork(database)).toEqual(told)
      // The server refuses both rows, each with a conflict of its own.
      await discardOpeningBalanceAdjustment(database, conflict)
    },
  )

  // In the third case the flow passes its own check, so the refusal comes from the check on the
  // log entries, with a different message.
  it.each<[string, Parameters<typeof correctBalance>, string]>([
    ['the server has the flow', [{ _status: 'synced' }], '不能撤销已接受的期初调整'],
    ['the flow is another one', [{ reference_type: 'sales' }], '不能撤销已接受的期初调整'],
    [
      'the server has the log entry',
      [{}, { _status: 'synced' }],
      '不能撤销已接受或不属于该期初调整的日志',
    ],
  ])('stays as a whole, when %s', async (_, rows, message) => {
    await correctBalance(...rows)
    await expect(discardOpeningBalanceAdjustment(database, ofFlow)).rejects.toThrow(message)
    // Both rows are still there, because the checks run before anything is destroyed.
    expect(await countRows()).toBe(2)
  })
})

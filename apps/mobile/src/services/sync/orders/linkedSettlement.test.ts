/*
 * Plays through a sale that is paid here while the server has moved on, from the classification of
 * the conflict to the rows left after the rollback. Each test starts with SO1 already known to the
 * server. The rollback must remove the unsent versions of the sale, and whatever a voiding wrote,
 * but none of the money.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { buildConflictKey } from '../intents/group/records'
import { classifyOrderIntentKind } from './facts'
import { resolveLinkedSettlementConflicts } from './linkedSettlement'
import { openTestShop, sell, settleOrders, unsentRows, voidOrder } from './testOrders'
import { conflictOn, headOf, versionsOf } from './testVersions'

let database: Database
beforeEach(async () => {
  database = await openTestShop()
  await sell(database, 'SO1', 'server')
})

describe('when two devices take money for one sale', () => {
  // What must still be unsent after each rollback, in this order; anything more would be a
  // leftover of the withdrawn versions.
  const money = ['receipts RCT-REC-1', 'partner_ar_flows REC-1', 'settlement_allocations SO1']

  it("the sale goes back to the server's version and the money stays, to be counted anew", async () => {
    await settleOrders(database, 'REC-1', ['SO1'])
    const conflict = conflictOn(await headOf(database, 'SO1'), { sequence: 2, status: 'partial' })
    expect(await classifyOrderIntentKind(database, conflict)).toBe('linkedSettlement')
    // One conflict given twice must be reported as handled twice.
    const result = await resolveLinkedSettlementConflicts(database, [conflict, conflict])
    expect(result).toMatchObject({
      handledConflictKeys: [conflict, conflict].map(buildConflictKey),
    })
    expect(await versionsOf(database, 'SO1')).toEqual(['1 synced *'])
    expect(await unsentRows(database)).toEqual(money)
  })

  it('a voiding that followed is taken back with the goods it returned', async () => {
    await settleOrders(database, 'REC-1', ['SO1'])
    const conflict = conflictOn(await voidOrder(database, 'SO1'), {
      sequence: 2,
      status: 'partial',
    })
    await resolveLinkedSettlementConflicts(database, [conflict])
    expect(await versionsOf(database, 'SO1')).toEqual(['1 synced *'])
    expect(await unsentRows(database)).toEqual(money)
  })

  it('so is a voiding that took the place of a payment not yet counted anew', async () => {
    // The head is read anew on each call, because the rollback before it has changed which version
    // that is.
    const takeBack = async () => {
      const conflict = conflictOn(await headOf(database, 'SO1'), { status: 'partial' })
      await resolveLinkedSettlementConflicts(database, [conflict])
    }
    await settleOrders(database, 'REC-1', ['SO1'])
    await takeBack()
    await voidOrder(database, 'SO1')
    // The settlements still name the payment's event, not the voiding's, so the voiding counts as
    // work of its own and its side effects go too.
    await takeBack()
    expect(await unsentRows(database)).toEqual(money)
  })

  it('a sale that the server never had is no such case', async () => {
    await sell(database, 'SO2')
    await settleOrders(database, 'REC-1', ['SO2'])
    // The creation of SO2 is itself unsent, so there is no server version to go back to.
    const conflict = conflictOn(await headOf(database, 'SO2'), null)
    expect(await classifyOrderIntentKind(database, conflict)).toBe('order')
  })
})

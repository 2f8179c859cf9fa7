/*
 * Checks how a sale is settled that was voided both here and on another device. Before each case
 * SO1 is put into a newly opened test shop as a sale that the server has. The cases then void it
 * locally, build a conflict on that voiding, and look at its kind, the outcome and the rows that
 * remain.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { buildConflictKey } from '../intents/group/records'
import { classifyOrderIntentKind } from './facts'
import { resolveDocumentTerminalCancelConflicts } from './terminalCancel'
import { openTestShop, sell, unsentRows, voidOrder } from './testOrders'
import { addVersion, conflictOn, receiveVersion, versionsOf } from './testVersions'

/**
 * Follows the sale's first version, so it has the same sequence as the voiding made here.
 */
const VOIDED = { sequence: 2, event_type: 'cancelled', status: 'cancelled' }

let database: Database
beforeEach(async () => {
  database = await openTestShop()
  await sell(database, 'SO1', 'server')
})

describe('a sale that two devices have voided', () => {
  it("keeps the server's voiding, and its goods and money come back once", async () => {
    const conflict = conflictOn(await voidOrder(database, 'SO1'), VOIDED)
    expect(await classifyOrderIntentKind(database, conflict)).toBe('terminalCancel')
    const result = await resolveDocumentTerminalCancelConflicts(database, [conflict])
    expect(result).toMatchObject({ handledConflictKeys: [buildConflictKey(conflict)] })
    // No star: the server's voiding is known from the conflict alone, and its row hasn't arrived
    // yet.
    expect(await versionsOf(database, 'SO1')).toEqual(['1 synced'])
    expect(await unsentRows(database)).toEqual([])
  })

  it("is known by the server's version when that is here already", async () => {
    // With null the conflict carries no server version, so it counts as 'order' until the server's
    // voiding is stored on the device.
    const conflict = conflictOn(await voidOrder(database, 'SO1'), null)
    expect(await classifyOrderIntentKind(database, conflict)).toBe('order')
    await receiveVersion(database, 'SO1', VOIDED)
    expect(await classifyOrderIntentKind(database, conflict)).toBe('terminalCancel')
    await resolveDocumentTerminalCancelConflicts(database, [conflict])
    expect(await versionsOf(database, 'SO1')).toEqual(['1 synced', '2 synced *'])
  })

  it('is settled though another one cannot be', async () => {
    await sell(database, 'SO2', 'server')
    // SO2 has a new version here but no voiding, so it can't be normalized. It stands first in the
    // list to show that the failure doesn't stop SO1 behind it.
    const alive = conflictOn(await addVersion(database, 'SO2'), VOIDED)
    const voided = conflictOn(await voidOrder(database, 'SO1'), VOIDED)
    expect(await resolveDocumentTerminalCancelConflicts(database, [alive, voided])).toMatchObject({
      status: 'retryableFailure',
      errors: ['terminal cancel conflict could not be normalized'],
    })
    expect(await versionsOf(database, 'SO1')).toEqual(['1 synced'])
  })
})

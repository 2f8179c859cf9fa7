/*
 * Runs both ways of clearing out reversals that say the same thing: rows that a pull brings, and
 * replays that a push is answered with. Each case starts from a newly filled database in which the
 * receipt REC-1 has two cancellations, one never sent and one synced. What a case leaves behind is
 * read as the sorted ids of the rows not marked as deleted.
 */
import { buildReceiptBillNo } from '@corvane/shared/ledger'
import type { SyncRecord, SyncReplay } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { storeRows } from '../../../database/testDatabase'
import { openTestShop, TENANT } from '../orders/testOrders'
import { convergeDuplicateFinancialReverseReplays, reconcileFromPull } from './reverseDedup'

const receipt = { tenant_id: TENANT, bill_no: buildReceiptBillNo('REC-1', 'cancel') }
/**
 * The row 'sale' shares every column with this one but the reference type, so it shows that the
 * type alone decides what counts as a reversal.
 */
const flow = {
  tenant_id: TENANT,
  partner_id: 'wang',
  partner_type: 'customer',
  flow_type: 'receivable',
  reference_no: 'REC-1',
  reference_type: 'manual_receipt_cancellation',
}

let database: Database
beforeEach(async () => {
  database = await openTestShop()
  await storeRows(database, {
    receipts: [
      { ...receipt, id: 'own', _status: 'created' },
      { ...receipt, id: 'other', _status: 'synced' },
      { tenant_id: TENANT, id: 'REC-1', bill_no: buildReceiptBillNo('REC-1') },
    ],
    partner_ar_flows: [
      { ...flow, id: 'own', _status: 'created' },
      { ...flow, id: 'sale', reference_type: 'sales' },
    ],
  })
})

async function idsOf(table: string): Promise<readonly string[]> {
  const rows = await database.get(table).query(Q.where('is_deleted', false)).fetch()
  return rows.map(({ id }) => id).sort()
}

async function countUnsent(): Promise<number> {
  const unsent = Q.where('_status', 'updated')
  return database.get('receipts').query(unsent).fetchCount()
}

describe('when a receipt was voided on two devices', () => {
  it("the server's reversal stays, and the server doesn't hear of the others", async () => {
    const page = (...updated: SyncRecord[]) => ({ created: [], updated, deleted: [] })
    const deduped = await reconcileFromPull(database, {
      receipts: page({ ...receipt, id: 'kept' }, { ...receipt, id: 'other' }),
      partner_ar_flows: page(
        { ...flow, id: 'kept' },
        { ...flow, id: 'sale', reference_type: 'sales' },
      ),
    })
    // Three are the receipts 'own' and 'other' and the flow 'own'. The pulled rows themselves are
    // not stored here, so no 'kept' turns up below.
    expect(deduped).toBe(3)
    expect(await idsOf('receipts')).toEqual(['REC-1'])
    expect(await idsOf('partner_ar_flows')).toEqual(['sale'])
    // 'other' was synced, so its removal must not leave a change behind that the next push would
    // send.
    expect(await countUnsent()).toBe(0)
  })

  it('one of them stays, even if the server has both', async () => {
    const updated = ['other', 'own'].map((id) => ({ ...receipt, id }))
    await reconcileFromPull(database, { receipts: { created: [], updated, deleted: [] } })
    expect(await idsOf('receipts')).toEqual(['REC-1', 'other'])
  })

  it('a reversal that the server has passed over goes, and does not count as sent', async () => {
    const replay: SyncReplay = {
      reason: 'duplicate_financial_reverse',
      table: 'receipts',
      canonicalRecordId: 'other',
      skippedRecordId: 'own',
    }
    // The flows have no row 'other', yet 'own' goes there too: the kept row need not be on this
    // device.
    const replays = [
      replay,
      { ...replay, table: 'partner_ar_flows' },
      { ...replay, canonicalRecordId: '' },
    ]
    expect(await convergeDuplicateFinancialReverseReplays(database, replays)).toEqual({
      receipts: ['own'],
      partner_ar_flows: ['own'],
    })
    expect(await idsOf('receipts')).toEqual(['REC-1', 'other'])
  })
})

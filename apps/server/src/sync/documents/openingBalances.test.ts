/*
 * Covers two ways in which an opening balance reaches the server: as a correction, which carries a
 * log entry telling what it was based on, and as a plain opening flow. The first test sends two
 * corrections with the same basis one after the other. The second has a clerk enter one flow for a
 * new customer and one for an old customer in a single push.
 */
import { generateId } from '@corvane/shared/catalog'
import { buildOpeningBalanceAdjustment, buildOpeningBalanceSnapshot } from '@corvane/shared/ledger'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import { makeCaller, makeColleague, makeCustomer, makeFlow, makeRow, pushOf } from '../testRows'

let server: TestDatabase

beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

describe('what a customer owed from before', () => {
  it('is corrected by one device, not by two at once', async () => {
    const clerk = makeCaller()
    const partner = { ...clerk, partnerType: 'customer', partnerId: generateId() } as const
    const correction = (balance: number) => {
      const id = generateId()
      // The snapshot is taken from no flows at all, so each correction claims that nothing was
      // known before it.
      const snapshot = buildOpeningBalanceSnapshot(partner, [])
      // `changes` goes into the log entry and the rest into the flow; both carry the same id, by
      // which the server pairs them.
      const { changes, ...flow } = buildOpeningBalanceAdjustment(snapshot, balance, id)
      return pushOf({
        partner_ar_flows: [{ ...makeFlow(clerk, partner.partnerId, flow), id }],
        operation_logs: [
          makeRow(clerk, {
            userId: clerk.userId,
            operationType: 'update',
            action: 'adjust_customer_opening_balance',
            resourceType: 'opening_balance_adjustment',
            resourceId: id,
            changes: JSON.stringify(changes),
          }),
        ],
      })
    }
    expect(await server.push(clerk, correction(300))).toMatchObject({ conflicts: [], heldIds: {} })
    // Its basis is still the empty one, but by now the server holds the flow of the first
    // correction, so the snapshots differ and 500 comes too late.
    const late = correction(500)
    const [flow] = late.changes.partner_ar_flows?.created ?? []
    const refusal = {
      code: 'E_SYNC_OPENING_BALANCE_STALE',
      context: { openingBalanceAdjustmentId: flow?.id },
    }
    // One refusal for the flow and one for its log entry: the pair is refused as a whole, and both
    // name the flow's id.
    expect((await server.push(clerk, late)).conflicts).toMatchObject([refusal, refusal])
  })

  it('is entered with a new customer, but writes off no debt of an old one', async () => {
    const owner = makeCaller()
    const clerk = makeColleague(owner, ['customer.create'])
    const enter = (customerId: string, amount: number) =>
      makeFlow(clerk, customerId, { amount, referenceType: 'adjustment', referenceNo: 'OPEN' })
    const oldOne = makeCustomer(owner, { phone: '13800000001' })
    const newOne = makeCustomer(clerk, { phone: '13800000002' })
    await server.push(owner, pushOf({ customers: [oldOne] }))

    const customers = [newOne]
    // The clerk may create customers, which covers the -50 of the new one but not the -200 of the
    // old one.
    const flows = [enter(newOne.id, -50), enter(oldOne.id, -200)]
    const { conflicts } = await server.push(clerk, pushOf({ customers, partner_ar_flows: flows }))
    expect(conflicts).toMatchObject([{ recordId: flows[1]?.id, code: 'E_SYNC_PERMISSION_DENIED' }])
    const stored = await server.readTable(owner, 'partner_ar_flows')
    expect(stored).toMatchObject([{ partnerId: newOne.id, amount: -50 }])
  })
})

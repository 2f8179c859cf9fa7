import { expect, it } from 'vitest'
import { openTestDatabase, storeRows } from '../../../database/testDatabase'
import { planDestroyCreatedCancelSideEffects } from './cancelSideEffects'

it('of a voided exchange, only what the voiding moved and the server never had is removed', async () => {
  const database = await openTestDatabase()
  const exchange = { tenant_id: 't', reference_no: 'EX1' }
  const cancel = { ...exchange, reference_type: 'sales_exchange_out_cancel' }
  await storeRows(database, {
    stock_movements: [
      { ...cancel, id: 'back' },
      { ...cancel, id: 'sent', _status: 'synced' },
      { ...cancel, id: 'other', reference_no: 'EX12' },
      { ...exchange, id: 'sold', reference_type: 'sales_exchange_out' },
    ],
    partner_ar_flows: [
      { ...cancel, id: 'credit' },
      { ...exchange, id: 'old', reference_type: 'sales_exchange_in', remark: '[作废红冲] EX1' },
      { ...exchange, id: 'debt', reference_type: 'sales_exchange_in' },
    ],
  })
  const bill = { tenantId: 't', billNo: 'EX1', errorPrefix: '[Test]' }
  const plan = await planDestroyCreatedCancelSideEffects(database, {
    ...bill,
    orderTable: 'sales_exchanges',
  })
  expect(plan.destroyRecords.map(({ id }) => id)).toEqual(['back', 'credit', 'old'])
  const ofSettings = planDestroyCreatedCancelSideEffects(database, { ...bill, orderTable: 'shops' })
  expect((await ofSettings).destroyRecords).toEqual([])
})

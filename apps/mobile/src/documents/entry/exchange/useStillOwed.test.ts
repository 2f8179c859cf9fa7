import type { Database } from '@nozbe/watermelondb'
import { expect, it, vi } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createReceipt } from '../../../bookkeeping/services/partnerMoney'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, SHOP, shirtsOf } from '../../../bookkeeping/testShop'
import { openTestScreen } from '../../../platform/testScreen'
import { mobileContainer } from '../../../services/container'
import { exchangeForm } from './form'
import { useStillOwed } from './useStillOwed'

const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
vi.mock('../../../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))

it('what is paid for a sale while its goods wait to be taken back is no debt any more', async () => {
  const database = await openTestShop()
  device.database = database
  const store = createEventStore(database)
  const sales = createSalesOrderService(store)
  mobileContainer.register('SALES_ORDER_SERVICE', () => sales)
  const document = { ...SHOP, customerId: CUSTOMER.id }
  const items = [shirtsOf('sales', { '红/M': 2 }, 50)]
  const { id, billNo } = await sales.create({ ...document, billNo: 'SO-1', items })
  const sale = { id, billNo, unpaidAmount: 100, discountAmount: 0, lostAmount: 50 }
  exchangeForm.change({ originalOrder: sale })
  openTestScreen(() => useStillOwed() ?? null)
  await createReceipt(store, { ...document, billNo: 'REC-1', amount: 70, paymentMethod: 'cash' })
  await vi.waitFor(() =>
    expect(exchangeForm.read().originalOrder).toMatchObject({ unpaidAmount: 30, lostAmount: 0 }),
  )
})

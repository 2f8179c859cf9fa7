import { expect, it, vi } from 'vitest'
import { openTestDatabase } from '../../database/testDatabase'
import type { ShowAlert } from '../../platform/alertQueue'
import { rememberDiscardedWork } from '../../services/sync/discardedWork'
import { tellOfDiscardedWork } from './discardedWorkNotice'

it('tells once of work that the server did not take', async () => {
  const database = await openTestDatabase()
  const showAlert = vi.fn<ShowAlert>(async () => null)
  await rememberDiscardedWork(database, [
    { what: 'number', table: 'sales_orders', name: 'SO1', newName: 'SO2' },
    { what: 'change', table: 'customers', name: '王姐' },
  ])
  await Promise.all([
    tellOfDiscardedWork(database, showAlert),
    tellOfDiscardedWork(database, showAlert),
  ])
  await tellOfDiscardedWork(database, showAlert)
  expect(showAlert.mock.calls.map(([{ message }]) => message)).toEqual([
    '销售单 SO1 的单号已被占用，改为 SO2\n客户 王姐 的修改未生效',
  ])
})

/*
 * Runs the hook against an inventory service over a test shop, which the container hands out. One
 * test walks through amounts in stock, a missing shop and a failing read.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createEventStore } from '../../bookkeeping/eventStore'
import { createInventoryService } from '../../bookkeeping/services/inventory'
import { openTestShop, RED, SHOP } from '../../bookkeeping/testShop'
import { openTestScreen } from '../../platform/testScreen'
import { mobileContainer } from '../../services/container'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { useInventory } from './useInventory'

// Fails the test if an alert is shown, because failures are for the caller to display.
vi.mock('../../platform/alert', () => ({ showAlert: () => expect.fail('the screen tells it') }))
const reported = vi.spyOn(ErrorHandler, 'handleSilent')

beforeEach(async () => {
  const service = createInventoryService(createEventStore(await openTestShop()))
  mobileContainer.register('INVENTORY_SERVICE', () => service)
})

function open(shopId: string) {
  const screen = openTestScreen(() => useInventory(SHOP.tenantId, shopId))
  return screen.until(() => true)
}

it('answers what is there, nothing without a shop, and hands failures on', async () => {
  const stock = await open(SHOP.shopId)
  expect(await stock.getBatchInventory([RED])).toEqual(new Map([[RED, 10]]))
  // The bound is inclusive: with 10 in stock, 10 are enough and 11 are not.
  expect([await stock.checkInventory(RED, 10), await stock.checkInventory(RED, 11)]).toEqual([
    true,
    false,
  ])
  const nowhere = await open('')
  expect(await nowhere.getSkuInventory(RED)).toBe(0)

  const service = mobileContainer.resolve('INVENTORY_SERVICE')
  // The factory registered above returns the same object each time, so the spy sits on the very
  // service that the open hook already holds.
  vi.spyOn(service, 'getStockMovements').mockRejectedValueOnce(new Error('closed'))
  await expect(stock.getStockMovements(RED)).rejects.toThrow('closed')
  expect(reported).toHaveBeenCalledWith(expect.any(Error), `Get SKU movements error: ${RED}`)
})

/*
 * Checks the settings store against a storage that holds one string in memory. What a test chooses
 * is written to that string, and restoring from it again stands for a restart of the app.
 */
import { beforeEach, expect, it } from 'vitest'
import { printerAt } from './link/testPorts'
import { restorePrinters, usePrinterStore } from './store'

const NORTH = printerAt(9100)
const SOUTH = printerAt(9101)

let stored: string | null
const storage = {
  get: async () => stored,
  set: async (_key: string, text: string) => {
    stored = text
  },
}
/**
 * The state is fetched anew after the switch, since one taken before it would still hold the
 * settings of the previous shop.
 */
const enter = (shopId: string, tenantId = 'T1') => {
  usePrinterStore.getState().setShopContext(shopId, tenantId)
  return usePrinterStore.getState().settings
}

beforeEach(async () => {
  stored = null
  await restorePrinters(storage)
})

it('keeps a printer for each shop, and begins a new shop with the last one of its business', async () => {
  enter('north')
  usePrinterStore.getState().setDefaultPrinter(NORTH)
  usePrinterStore.getState().setPaperSize('110mm')
  expect(enter('south')).toEqual({ defaultPrinter: NORTH, paperSize: '110mm' })
  usePrinterStore.getState().setDefaultPrinter(SOUTH)

  // No wait is needed first: the storage above takes the text as soon as its set is called.
  await restorePrinters(storage)
  expect(enter('north').defaultPrinter).toEqual(NORTH)
  expect(enter('south').defaultPrinter).toEqual(SOUTH)
  // T2 has neither this shop nor a last choice, so north of T1 doesn't reach it.
  expect(enter('north', 'T2')).toEqual({ defaultPrinter: null, paperSize: '58mm' })
})

it('starts without a printer where what was stored can no longer be read', async () => {
  // Only the printer is spoiled here, so the paper size has to survive.
  stored = '{"T1/north":{"defaultPrinter":{"connectionType":"fax"},"paperSize":"80mm"}}'
  await restorePrinters(storage)
  expect(enter('north')).toEqual({ defaultPrinter: null, paperSize: '80mm' })
  await restorePrinters({ ...storage, get: () => Promise.reject(new Error('locked')) })
  expect(usePrinterStore.getState().hasHydrated).toBe(true)
})

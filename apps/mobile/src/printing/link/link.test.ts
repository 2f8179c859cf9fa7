import { afterEach, beforeEach, expect, it } from 'vitest'
import {
  type PrinterFaults,
  startVirtualPrinter,
  type VirtualPrinter,
} from '../../../../../tools/virtualPrinter/printer'
import type { PrintCommand } from '../paper/commands'
import { usePrinterStore } from '../store'
import { isConnected } from './client'
import { ensureConnectedNow } from './ensureConnected'
import { providePrinterPorts } from './ports'
import { isPrintingInProgress } from './printingFlag'
import { executePrintCommands } from './printJob'
import { startPrinterAutoReconnect } from './supervisor'
import { printerAt, testPorts } from './testPorts'

const slip = (text: string): readonly PrintCommand[] => [
  { type: 'text', content: `${text}\n` },
  { type: 'cut' },
]
const print = (text: string) => executePrintCommands(slip(text), '58mm')
const textsOf = ({ receipts }: VirtualPrinter) =>
  receipts.map(({ items }) => items.map((item) => (item.kind === 'line' ? item.text : '')).join())

let printer: VirtualPrinter
let stop: () => void

beforeEach(async () => {
  printer = await startVirtualPrinter('58mm')
  providePrinterPorts(testPorts)
  usePrinterStore.getState().setDefaultPrinter(printerAt(printer.port))
  stop = startPrinterAutoReconnect()
})

afterEach(async () => {
  stop()
  usePrinterStore.getState().setDefaultPrinter(null)
  await printer.close()
})

it('prints the receipts of two screens whole, in the order of the presses', async () => {
  expect(await ensureConnectedNow()).toBe(true)
  expect(await Promise.all([print('一'), print('二')])).toEqual([
    { success: true },
    { success: true },
  ])
  await printer.waitForReceipts(2)
  expect(textsOf(printer)).toEqual(['一', '二'])
})

it('prints at the first press after the printer was switched off and on', async () => {
  await ensureConnectedNow()
  const { port } = printer
  await printer.close()
  expect(await ensureConnectedNow(1_000)).toBe(false)
  printer = await startVirtualPrinter('58mm', port)
  expect(await ensureConnectedNow()).toBe(true)
  expect(await print('一')).toEqual({ success: true })
})

it('does not trust a connection to a printer that no longer answers', async () => {
  await ensureConnectedNow()
  printer.faults.isSilent = true
  const faults: PrinterFaults = printer.faults
  setTimeout(() => {
    faults.isSilent = false
  }, 1_600)
  // The old connection is given up, and a new one is made.
  expect(await ensureConnectedNow(20_000)).toBe(true)
})

it('prints on the printer that was chosen last, and lets go of the one before', async () => {
  const other = await startVirtualPrinter('58mm')
  await ensureConnectedNow()
  usePrinterStore.getState().setDefaultPrinter(printerAt(other.port))
  expect(isConnected()).toBe(false)
  expect(await ensureConnectedNow()).toBe(true)
  await print('一')
  await other.waitForReceipts(1)
  expect(printer.receipts).toEqual([])
  await expect.poll(printer.connectionCount).toBe(0)
  await other.close()
})

it('tells that a receipt may be on paper when the plug is pulled, and prints the next one', async () => {
  await ensureConnectedNow()
  printer.faults.dropsAfterBytes = 2_000
  const long = slip('长'.repeat(16_000))
  expect(await executePrintCommands(long, '58mm')).toMatchObject({
    success: false,
    failure: { code: 'write_failed', retryable: false, mayHavePrinted: true },
  })
  printer.faults.dropsAfterBytes = undefined
  expect(await ensureConnectedNow()).toBe(true)
  expect(await print('一')).toEqual({ success: true })
})

it('does not call a receipt printed that the printer never read', async () => {
  await ensureConnectedNow()
  expect(await ensureConnectedNow()).toBe(true)
  printer.faults.stopsReading = true
  // It still takes connections, and says nothing on the new one.
  expect(await ensureConnectedNow()).toBe(true)
  expect(await print('一')).toMatchObject({ failure: { code: 'write_failed' } })
}, 20_000)

it('prints to the end on a printer that is given up meanwhile, and lets go of it then', async () => {
  await ensureConnectedNow()
  printer.faults.isSilent = true
  const job = print('一')
  await expect.poll(isPrintingInProgress).toBe(true)
  usePrinterStore.getState().setDefaultPrinter(null)
  expect(await job).toEqual({ success: true })
  await expect.poll(printer.connectionCount).toBe(0)
  expect(textsOf(printer)).toEqual(['一'])
})

it('asks a dot-matrix printer nothing: it would print the question', async () => {
  const forms = await startVirtualPrinter('dot-matrix')
  usePrinterStore.getState().setDefaultPrinter(printerAt(forms.port, { deviceKind: 'escp2' }))
  await ensureConnectedNow()
  expect(await ensureConnectedNow()).toBe(true)
  await print('一')
  expect(await forms.waitForReceipts(1)).toMatchObject([{ errors: [] }])
  await forms.close()
})

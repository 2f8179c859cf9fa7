import { isSamePrinter, type TcpPrinter } from '../savedPrinter'
import { usePrinterStore } from '../store'
import { logPrinterConn } from './connectionLog'
import { browsePrinters, type FoundPrinter } from './discovery'
import { printerPorts } from './ports'

const BROWSE_MS = 4_000

/** A printer whose address has changed, known by its name. With two of that name neither is taken. */
export async function rediscoverAndApply(printer: TcpPrinter): Promise<TcpPrinter> {
  if (printerPorts().device.system === 'web') return printer
  const found = new Map<string, FoundPrinter>()
  await new Promise<void>((done) => {
    browsePrinters(BROWSE_MS, (candidate) => found.set(candidate.ipAddress, candidate), done)
  })
  const [match, ...others] = [...found.values()].filter(
    ({ deviceName, port }) => deviceName === printer.deviceName && port === printer.port,
  )
  if (!match || others.length > 0 || match.ipAddress === printer.ipAddress) return printer
  const { ipAddress } = match
  logPrinterConn('reconnect.rediscovered', { previous: printer.ipAddress, ipAddress })
  const { settings, setDefaultPrinter } = usePrinterStore.getState()
  const { defaultPrinter: saved } = settings
  const moved = { ...printer, ipAddress }
  if (isSamePrinter(saved, printer)) setDefaultPrinter(moved)
  return moved
}

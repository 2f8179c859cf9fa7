import { useCallback, useEffect, useState } from 'react'
import { browsePrinters, type FoundPrinter } from '../link/discovery'

const BROWSE_MS = 15_000

/** Printers in the local network, as long as the screen is open. */
export function useMdnsDiscovery() {
  const [scan, setScan] = useState(0)
  const [printers, setPrinters] = useState<readonly FoundPrinter[]>([])
  const [scanning, setScanning] = useState(true)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each scan browses anew
  useEffect(() => {
    setPrinters([])
    setScanning(true)
    return browsePrinters(
      BROWSE_MS,
      (found) =>
        setPrinters((known) =>
          known.some((printer) => isSame(printer, found)) ? known : [...known, found],
        ),
      () => setScanning(false),
    )
  }, [scan])

  const rescan = useCallback(() => setScan((count) => count + 1), [])
  return { printers, scanning, rescan }
}

function isSame(a: FoundPrinter, b: FoundPrinter): boolean {
  return a.ipAddress === b.ipAddress && a.port === b.port
}

import type { SavedPrinter } from '../savedPrinter'

export interface ConnectOptions {
  /** The caller has just found the printer: there is no dead link of earlier. */
  readonly skipStalePurge?: boolean | undefined
}

/** Errors are thrown; whoever prints makes failures of them. */
export interface PrinterTransport<Printer extends SavedPrinter> {
  readonly connect: (printer: Printer, options?: ConnectOptions) => Promise<void>
  readonly disconnect: () => Promise<void>
  /** At all, or to this printer. */
  readonly isConnected: (printer?: Printer) => boolean
  readonly write: (bytes: Uint8Array, printer: Printer) => Promise<void>
}

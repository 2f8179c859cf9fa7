/** Says that a job is printing: whoever looks after the link keeps away from it then. */

import { logPrinterConn } from './connectionLog'

let isPrinting = false
let onWriteFailed: (() => void) | undefined

export function setPrintingInProgress(value: boolean): void {
  if (value === isPrinting) return
  isPrinting = value
  logPrinterConn('session.printing_in_progress', { value })
}

export function isPrintingInProgress(): boolean {
  return isPrinting
}

/** One at a time: the last one holds. */
export function registerPrintWriteFailedHandler(handler: (() => void) | undefined): void {
  onWriteFailed = handler
  logPrinterConn('session.print_write_handler', { registered: handler !== undefined })
}

export function notifyPrintWriteFailed(): void {
  logPrinterConn('session.print_write_failed.notify')
  onWriteFailed?.()
}

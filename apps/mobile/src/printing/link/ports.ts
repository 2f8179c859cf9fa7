/** The device's ways to a printer. Handed in at the start, so that a virtual printer can stand behind them. */

import type { PrinterPorts } from '../../platform/printer/types'

export interface LinkPorts extends PrinterPorts {
  /** Says what a permission is for; false when the user declines. */
  readonly confirmPermissionPurpose: (title: string, message: string) => Promise<boolean>
}

let ports: LinkPorts | undefined

export function providePrinterPorts(provided: LinkPorts): void {
  ports = provided
}

export function printerPorts(): LinkPorts {
  if (!ports) throw new Error('The ways to a printer are not provided yet')
  return ports
}

import { showAlert } from '../platform/alert'
import type { PrinterFailure, PrinterFailureCode } from './link/failures'

const ADVICE: Readonly<Record<PrinterFailureCode, string>> = {
  bluetooth_permission_denied: '没有蓝牙权限。请在系统设置里允许后再打印。',
  bluetooth_off: '蓝牙没有打开。打开后再打印。',
  bluetooth_unavailable: '蓝牙还没有准备好，请稍等片刻再打印。',
  bluetooth_unsupported: '这台设备不支持蓝牙打印。',
  printer_not_configured: '还没有选择打印机。',
  printer_not_found: '找不到打印机。请检查它是否开机、是否在附近。',
  connection_timeout: '打印机没有回应。请检查它是否开机。',
  printer_disconnected: '打印机断开了。请检查电源和网络。',
  write_failed: '打印中断，小票可能已经打出一部分。请先看看打印机，再决定是否重打。',
  unsupported_characteristic: '这台打印机收不到数据。请在打印机设置里重新选择。',
  unknown: '打印没有成功，请稍后重试。',
}

export interface PrinterFailureActions {
  readonly printerName?: string | undefined
  readonly onRetry?: (() => void) | undefined
  readonly onChoosePrinter?: (() => void) | undefined
}

/** Says why no receipt comes out, and offers what can help. */
export function presentPrinterFailure(
  { code }: PrinterFailure,
  { printerName, onRetry, onChoosePrinter }: PrinterFailureActions = {},
): void {
  void showAlert({
    title: printerName ? `${printerName} 未能打印` : '未能打印',
    message: ADVICE[code],
    buttons: [
      { text: '关闭', style: 'cancel' },
      ...(onChoosePrinter ? [{ text: '打印机设置', onPress: onChoosePrinter }] : []),
      ...(onRetry ? [{ text: '重试', onPress: onRetry }] : []),
    ],
  })
}

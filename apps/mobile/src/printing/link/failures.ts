/** Why nothing was printed, and what the user can do about it. */

const FAILURES = {
  bluetooth_permission_denied: { retryable: false, mayHavePrinted: false },
  bluetooth_off: { retryable: true, mayHavePrinted: false },
  bluetooth_unavailable: { retryable: true, mayHavePrinted: false },
  bluetooth_unsupported: { retryable: false, mayHavePrinted: false },
  printer_not_configured: { retryable: false, mayHavePrinted: false },
  printer_not_found: { retryable: true, mayHavePrinted: false },
  connection_timeout: { retryable: true, mayHavePrinted: false },
  printer_disconnected: { retryable: true, mayHavePrinted: false },
  // Another attempt could print the receipt twice.
  write_failed: { retryable: false, mayHavePrinted: true },
  unsupported_characteristic: { retryable: false, mayHavePrinted: false },
  unknown: { retryable: true, mayHavePrinted: false },
} as const

export type PrinterFailureCode = keyof typeof FAILURES

export interface PrinterFailure {
  readonly code: PrinterFailureCode
  readonly technicalMessage?: string | undefined
  readonly retryable: boolean
  readonly mayHavePrinted: boolean
}

export type PrintResult =
  { readonly success: true } | { readonly success: false; readonly failure: PrinterFailure }

export function createPrinterFailure(
  code: PrinterFailureCode,
  technicalMessage?: string,
): PrinterFailure {
  return { ...FAILURES[code], code, technicalMessage }
}

export function failedPrintResult(
  code: PrinterFailureCode,
  technicalMessage?: string,
): { readonly success: false; readonly failure: PrinterFailure } {
  return { success: false, failure: createPrinterFailure(code, technicalMessage) }
}

/** Of an error, of a text, or of a record with a message, which iPhones give as the reason. */
export function errorText(error: unknown): string {
  return String(Object(error).message ?? error ?? '')
}

/** Bluetooth stacks and sockets tell only by their words what went wrong. The first rule that fits decides. */
export function classifyPrinterFailure(
  error: unknown,
  context: 'connect' | 'write',
): PrinterFailure {
  const message = errorText(error)
  const rule = RULES.find(
    ({ words, during }) =>
      (!during || during === context) && words.every((word) => word.test(message)),
  )
  return createPrinterFailure(rule?.code ?? 'unknown', message)
}

interface Rule {
  readonly code: PrinterFailureCode
  readonly words: readonly RegExp[]
  readonly during?: 'write'
}

const RULES: readonly Rule[] = [
  { code: 'bluetooth_permission_denied', words: [/unauthori[sz]ed|permission|权限/iu] },
  {
    code: 'bluetooth_off',
    words: [/powered\s*off|bluetooth.*(?:off|disabled)|蓝牙.*(?:关闭|未开启)/isu],
  },
  {
    code: 'unsupported_characteristic',
    words: [
      /characteristic|特征/iu,
      /unsupported|not supported|not writable|no writable|不支持|不可写|没有.*写入/isu,
    ],
  },
  { code: 'connection_timeout', words: [/timeout|timed out|超时/iu] },
  { code: 'printer_not_found', words: [/not found|no peripheral|找不到|未找到/iu] },
  // Part of the receipt may be on paper.
  { code: 'write_failed', words: [], during: 'write' },
  {
    code: 'printer_disconnected',
    words: [/disconnect|not connected|connection lost|断开|未连接/iu],
  },
]

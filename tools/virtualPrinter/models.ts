import type { PrinterModel } from './decoder'

/** Thermal printers by the width of their paper, and one that prints on forms. */
export const PRINTER_MODELS = {
  '58mm': { language: 'escpos', columns: 32, dots: 384 },
  '80mm': { language: 'escpos', columns: 48, dots: 576 },
  '110mm': { language: 'escpos', columns: 64, dots: 832 },
  'dot-matrix': { language: 'escp2', columns: 100, dots: 0 },
} as const satisfies Readonly<Record<string, PrinterModel>>

export type PrinterModelName = keyof typeof PRINTER_MODELS

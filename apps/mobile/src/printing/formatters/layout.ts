/** What every formatter gets, and how wide and how full its receipt is to be. */

import type { SystemPrintSettings } from '@corvane/shared/records'
import { ESCP2_PAGE_COLUMNS } from '../encode/escp2'
import type { PrintCommand } from '../paper/commands'
import {
  completeTemplateContent,
  type FullTemplateContent,
  PAPER_LINE_WIDTH,
  type PaperSize,
  type TemplateContent,
} from '../paper/templates'

/** A picture to be shared looks like the receipt of a thermal printer; dot-matrix printers draw a grid. */
export type PrintMedium = 'share' | 'print' | 'print-dm'

export interface PrintContext {
  /** Who prints or shares. */
  readonly printerName: string
  readonly printTime: Date
  readonly shopName: string
  readonly shopPhone?: string | undefined
  readonly shopAddress?: string | undefined
  readonly operatorName?: string | undefined
  readonly medium: PrintMedium
  /** For documents without a template. */
  readonly paperSize: PaperSize
  readonly settings: SystemPrintSettings
}

/** The template may be missing: the receipt is then as on any paper of its size. */
export type DocumentFormatter<Options> = (
  context: PrintContext,
  options: Options,
  templateContent?: TemplateContent,
) => readonly PrintCommand[]

export interface ReceiptLayout {
  /** In columns. */
  readonly lineWidth: number
  readonly hasGrid: boolean
  readonly content: FullTemplateContent
}

export function resolveReceiptLayout(
  { medium, paperSize }: PrintContext,
  templateContent: TemplateContent | undefined,
): ReceiptLayout {
  const hasGrid = medium === 'print-dm'
  // Forms are wider than any roll, and have room for all that the widest one shows.
  const paper = templateContent?.paperSize ?? (hasGrid ? '110mm' : paperSize)
  return {
    lineWidth: hasGrid ? ESCP2_PAGE_COLUMNS : PAPER_LINE_WIDTH[paper],
    hasGrid,
    content: completeTemplateContent(paper, templateContent),
  }
}

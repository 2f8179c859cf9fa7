/** What every formatter gets, and how wide and how full its receipt is to be. */

import type { SystemPrintSettings } from '@corvane/shared/records'
import type { PrintCommand } from '../paper/commands'
import {
  completeTemplateContent,
  type FullTemplateContent,
  PAPER_LINE_WIDTH,
  type PaperSize,
  type TemplateContent,
} from '../paper/templates'

/** A picture to be shared looks like the receipt of a printer. */
export type PrintMedium = 'share' | 'share-58'

export interface PrintContext {
  /** Who prints or shares. */
  readonly printerName: string
  readonly printTime: Date
  readonly shopName: string
  readonly operatorName?: string | undefined
  readonly medium: PrintMedium
  readonly settings: SystemPrintSettings
}

/** The template may be missing: the receipt is then as on any paper of its size. */
export type DocumentFormatter<Options> = (
  context: PrintContext,
  options: Options,
  templateContent?: TemplateContent,
) => readonly PrintCommand[]

export interface ReceiptLayout {
  readonly lineWidth: number
  readonly content: FullTemplateContent
}

export function resolveReceiptLayout(
  { medium }: PrintContext,
  templateContent: TemplateContent | undefined,
): ReceiptLayout {
  const paperSize = templateContent?.paperSize ?? PAPER_OF_MEDIUM[medium]
  return {
    lineWidth: PAPER_LINE_WIDTH[paperSize],
    content: completeTemplateContent(paperSize, templateContent),
  }
}

const PAPER_OF_MEDIUM: Readonly<Record<PrintMedium, PaperSize>> = {
  share: '80mm',
  'share-58': '58mm',
}

export function shareMediumOf(paperSize: PaperSize): PrintMedium {
  return paperSize === '58mm' ? 'share-58' : 'share'
}

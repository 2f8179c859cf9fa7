/** What a business wants to see on its receipts, for each kind of document and paper. */

import { DOCUMENT_NAMES } from '@corvane/shared/ledger'
import { z } from 'zod'

export const PAPER_SIZES = ['58mm', '80mm', '110mm'] as const
export type PaperSize = (typeof PAPER_SIZES)[number]
export const DEFAULT_PAPER_SIZE: PaperSize = '58mm'

/** Characters in a line. */
export const PAPER_LINE_WIDTH: Readonly<Record<PaperSize, number>> = {
  '58mm': 32,
  '80mm': 48,
  '110mm': 64,
}

export const TEMPLATE_TYPE_NAMES = { ...DOCUMENT_NAMES, sales_orders: '销售小票' } as const
export type PrintTemplateType = keyof typeof TEMPLATE_TYPE_NAMES

const on = z.boolean().default(true)
const off = z.boolean().default(false)
const customLines = z.array(z.string()).optional()

export const templateContentSchema = z.object({
  paperSize: z.enum(PAPER_SIZES),
  header: z
    .object({
      showShopName: on,
      showCustomerInfo: off,
      showSalesperson: off,
      showOperator: off,
      customLines,
    })
    .optional(),
  footer: z
    .object({
      showPrintTime: on,
      showPrinter: on,
      showCompanyInfo: off,
      showGreeting: off,
      showSignatureLine: off,
      customLines,
    })
    .optional(),
  lineItems: z.object({ showColorSize: on, showUnitPrice: on }).optional(),
  summary: z.object({ showDebt: off, showPaymentDetail: off, showPreviousDebt: off }).optional(),
  inventoryCheck: z.object({ diffOnly: on }).optional(),
})
export type TemplateContent = z.infer<typeof templateContentSchema>
/** With every section. */
export type FullTemplateContent = {
  readonly [Section in keyof TemplateContent]-?: NonNullable<TemplateContent[Section]>
}

const DEFAULT_TEMPLATE_CONTENT_58MM: FullTemplateContent = {
  paperSize: '58mm',
  header: {
    showShopName: true,
    showCustomerInfo: false,
    showSalesperson: false,
    showOperator: false,
  },
  footer: {
    showPrintTime: true,
    showPrinter: true,
    showCompanyInfo: false,
    showGreeting: true,
    showSignatureLine: false,
  },
  lineItems: { showColorSize: true, showUnitPrice: true },
  summary: { showDebt: false, showPaymentDetail: true, showPreviousDebt: false },
  inventoryCheck: { diffOnly: true },
}

const DEFAULT_TEMPLATE_CONTENT_80MM: FullTemplateContent = {
  ...DEFAULT_TEMPLATE_CONTENT_58MM,
  paperSize: '80mm',
  header: { showShopName: true, showCustomerInfo: true, showSalesperson: true, showOperator: true },
  footer: {
    showPrintTime: true,
    showPrinter: true,
    showCompanyInfo: true,
    showGreeting: false,
    showSignatureLine: true,
  },
  summary: { showDebt: true, showPaymentDetail: false, showPreviousDebt: true },
}

const DEFAULT_CONTENTS: Readonly<Record<PaperSize, FullTemplateContent>> = {
  '58mm': DEFAULT_TEMPLATE_CONTENT_58MM,
  '80mm': DEFAULT_TEMPLATE_CONTENT_80MM,
  '110mm': { ...DEFAULT_TEMPLATE_CONTENT_80MM, paperSize: '110mm' },
}

/** What a template leaves out is as on any receipt of its paper. */
export function completeTemplateContent(
  paperSize: PaperSize,
  content?: TemplateContent,
): FullTemplateContent {
  const base = DEFAULT_CONTENTS[paperSize]
  return {
    paperSize,
    header: content?.header ?? base.header,
    footer: content?.footer ?? base.footer,
    lineItems: content?.lineItems ?? base.lineItems,
    summary: content?.summary ?? base.summary,
    inventoryCheck: content?.inventoryCheck ?? base.inventoryCheck,
  }
}

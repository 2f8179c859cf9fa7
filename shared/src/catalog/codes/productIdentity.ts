/** The product code that code segments or the labelled fields of a slip or hang tag stand for. */

import {
  formatIdentifierCodeForDisplay,
  type IdentifierField,
  readPurchaseOcrFieldValue,
} from '../../recognition/slips/slipColumns'
import {
  PURCHASE_OCR_DESCRIPTOR_FIELD_NAMES,
  PURCHASE_OCR_TAG_LINE_FIELD_NAMES,
} from '../../recognition/slips/slipHeaderNames'
import { normalizeCjkSearchKeyword } from '../../recognition/text/cjkMatch'
import { CODE_SEPARATOR, cleanCode } from './codes'

export interface CodeSegments {
  readonly primarySegment?: string | null | undefined
  readonly secondarySegment?: string | null | undefined
}

export interface ProductIdentity {
  readonly code: string
  /** The same text as `code`, under the name that product records use. */
  readonly productCode: string
}

const UNKNOWN_STYLE_NUMBER = '未知款号'

export function resolveSpuCode(segments: CodeSegments): { readonly code: string } {
  const primary = cleanCode(segments.primarySegment ?? '')
  const secondary = cleanCode(segments.secondarySegment ?? '')
  return { code: secondary ? primary + CODE_SEPARATOR + secondary : primary }
}

export const resolveProductIdentity = resolveSpuCode

export function normalizeSpuCode(segments: CodeSegments): ProductIdentity {
  const { code } = resolveSpuCode(segments)
  return { code, productCode: code }
}

export const normalizeProductIdentity = normalizeSpuCode

/** A slip without a name column often has the name in its style number: K123连衣裙. */
export const extractChineseDescriptorCandidate = normalizeCjkSearchKeyword

export function resolveSpuCodeFromFields(fields: readonly IdentifierField[]): {
  readonly code: string
} {
  const primarySegment =
    readPurchaseOcrFieldValue(fields, PURCHASE_OCR_TAG_LINE_FIELD_NAMES) || UNKNOWN_STYLE_NUMBER
  const secondarySegment =
    readPurchaseOcrFieldValue(fields, PURCHASE_OCR_DESCRIPTOR_FIELD_NAMES) ||
    extractChineseDescriptorCandidate(primarySegment)
  return resolveSpuCode({ primarySegment, secondarySegment })
}

export function normalizeSpuCodeFromFields(fields: readonly IdentifierField[]): ProductIdentity {
  const { code } = resolveSpuCodeFromFields(fields)
  return { code, productCode: code }
}

export const normalizeProductIdentityFromFields = normalizeSpuCodeFromFields

/** What a line of a document calls its goods. */
export function buildProductPrimaryDisplay({
  productCode,
  sku,
}: {
  readonly productCode?: string | null | undefined
  readonly sku?: string | null | undefined
}): string {
  return formatIdentifierCodeForDisplay(productCode?.trim() || sku?.trim() || '商品')
}

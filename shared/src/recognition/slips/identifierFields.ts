/** What a purchase line says about its goods, read from the labelled texts that identify it. */

import { normalizeSpuCodeFromFields } from '../../catalog/codes/productIdentity'
import { normalizeStoredProductCode } from '../text/productIdentity'
import {
  type IdentifierField,
  joinExcludedIdentifierFieldsToCode,
  readPurchaseOcrFieldValue,
} from './slipColumns'
import {
  PURCHASE_OCR_CANONICAL_PRODUCT,
  PURCHASE_OCR_DESCRIPTOR_FIELD_NAMES,
  PURCHASE_OCR_STYLE_FIELD_NAMES,
} from './slipHeaderNames'

type Fields = readonly IdentifierField[]

/** The one code under which the goods are shown, looked up and, if they are new, stored. */
export function generateProductCodeFromFields(fields: Fields): string {
  return normalizeStoredProductCode(
    joinExcludedIdentifierFieldsToCode(fields) || normalizeSpuCodeFromFields(fields).productCode,
  )
}

export const resolveProductCodeFromIdentifierFields = generateProductCodeFromFields

export function extractPrimaryTagFromFields(fields: Fields): string | undefined {
  return (
    readPurchaseOcrFieldValue(fields, PURCHASE_OCR_STYLE_FIELD_NAMES) ||
    readPurchaseOcrFieldValue(fields, [PURCHASE_OCR_CANONICAL_PRODUCT]) ||
    undefined
  )
}

export function extractDescriptorFromFields(fields: Fields): string | undefined {
  return readPurchaseOcrFieldValue(fields, PURCHASE_OCR_DESCRIPTOR_FIELD_NAMES) || undefined
}

export function extractColorFromFields(fields: Fields): string | undefined {
  return fields.find(({ name }) => name === '颜色')?.value ?? undefined
}

export function extractSizeFromFields(fields: Fields): string | undefined {
  return fields.find(({ name }) => name === '尺码')?.value ?? undefined
}

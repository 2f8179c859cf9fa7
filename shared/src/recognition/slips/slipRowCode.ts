/** The code of a row of a slip: as it was read, as the user has corrected it, and apart from others of the same name. */

import { parseProductCode } from '../../catalog/codes/codes'
import type { SlipField } from './parseSlip'
import type { PendingOcrRow } from './pendingRows'
import {
  isPurchaseOcrDescriptorFieldName,
  isPurchaseOcrStyleFieldName,
  joinExcludedIdentifierFieldsToCode,
  parseDisplayInputToCanonical,
} from './slipColumns'

export interface RowIdentity extends Pick<PendingOcrRow, 'identifierFields' | 'productCode'> {
  /** As the user has corrected them. */
  readonly editedFields?: readonly SlipField[] | undefined
  /** ~A, ~B … behind the name of a new product that has the code of another one. */
  readonly nameDiscriminator?: string | undefined
}

const UNKNOWN_STYLE = '未知款号'
const DISCRIMINATOR = /~+(?:[A-Za-z]*|\d{1,6})$/

/** Blank when the user has cleared it. */
export function getPurchaseOcrProposedDisplayCode(row: RowIdentity): string {
  const code = joinExcludedIdentifierFieldsToCode(resolveEffectiveFields(row))
  return code || (row.editedFields ? '' : parseDisplayInputToCanonical(row.productCode))
}

export function resolveEffectiveFields({
  identifierFields,
  editedFields,
  nameDiscriminator: letter,
}: Omit<RowIdentity, 'productCode'>): readonly SlipField[] {
  const fields = editedFields ?? identifierFields
  if (!letter) return fields
  const style = fields.find(({ name }) => isPurchaseOcrStyleFieldName(name))
  const descriptor = fields.find(({ name }) => isPurchaseOcrDescriptorFieldName(name))
  const styleCode = style?.value.trim() || UNKNOWN_STYLE
  const named = (text: string) => stripPurchaseOcrNameSuffixForBase(text) + letter
  if (descriptor) {
    const value = named(descriptor.value.trim() || styleCode)
    return fields.map((field) => (field === descriptor ? { ...field, value } : field))
  }
  if (!style?.value.trim()) return [...fields, { name: '名称', value: named(styleCode) }]
  const { primary, secondary } = parseProductCode(parseDisplayInputToCanonical(styleCode))
  return fields.flatMap((field) => {
    if (field !== style) return [field]
    if (!secondary) return [{ ...field, value: named(styleCode) }]
    return [
      { ...field, value: primary.trim() || styleCode },
      { name: '名称', value: named(secondary) },
    ]
  })
}

/** The first letter that no product of this style and name has yet. */
export function nextNameDiscriminator(row: RowIdentity, codes: readonly string[]): string {
  const base = getPurchaseOcrProposedDisplayCode({ ...row, nameDiscriminator: undefined })
  const prefix = `${stripPurchaseOcrNameSuffixForBase(base)}~`.toLowerCase()
  const used = new Set(
    codes
      .map((code) => code.trim().toLowerCase())
      .filter((code) => code.startsWith(prefix))
      .map((code) => code.slice(prefix.length).toUpperCase()),
  )
  let letter = 'A'
  while (used.has(letter)) letter = incrementExcelColumnToken(letter)
  return `~${letter}`
}

/** A, B … Z, AA, AB … */
export function incrementExcelColumnToken(token: string): string {
  if (token === '') return 'A'
  const [start, last] = [token.slice(0, -1), token.slice(-1)]
  return last === 'Z'
    ? `${incrementExcelColumnToken(start)}A`
    : start + String.fromCharCode(last.charCodeAt(0) + 1)
}

function stripPurchaseOcrNameSuffixForBase(text: string): string {
  const base = text.trim()
  return base.replace(DISCRIMINATOR, '').trimEnd() || base
}

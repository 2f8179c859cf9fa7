/** Writes a product code that somebody typed back into the labelled texts that it was read from. */

import { CODE_SEPARATOR, parseProductCode } from '../../catalog/codes/codes'
import {
  formatIdentifierCodeForDisplay,
  type IdentifierField,
  isPurchaseOcrDescriptorFieldName,
  isPurchaseOcrExcludedIdentifierFieldName,
  isPurchaseOcrStyleFieldName,
  parseDisplayInputToCanonical,
} from './slipColumns'

type Fields = readonly IdentifierField[]
type Values = ReadonlyMap<IdentifierField, string>

export function applyPurchaseOcrDisplayCodeToFields(
  displayCode: string | null | undefined,
  fields: Fields,
): IdentifierField[] {
  const values = valuesOfCode(displayCode?.trim() ?? '', fields)
  return fields.map((field) => ({ ...field, value: values.get(field) ?? field.value }))
}

function valuesOfCode(code: string, fields: Fields): Values {
  const identity = fields.filter(({ name }) => !isPurchaseOcrExcludedIdentifierFieldName(name))
  const first = fields.slice(0, 1)
  if (!code) return new Map((identity.length > 0 ? identity : first).map((field) => [field, '']))

  const style = fields.find(({ name }) => isPurchaseOcrStyleFieldName(name))
  const descriptor = fields.find(({ name }) => isPurchaseOcrDescriptorFieldName(name))
  const isStyleAndName = style && descriptor && identity.length === 2
  if (identity.length > 1 && !isStyleAndName) {
    const segments = splitCode(code)
    return new Map(identity.map((field, index) => [field, segments[index] ?? '']))
  }
  const canonical = parseDisplayInputToCanonical(code)
  if (style && descriptor) {
    const { primary, secondary = '' } = parseProductCode(canonical)
    return new Map([
      [style, primary],
      [descriptor, secondary],
    ])
  }
  const shown = formatIdentifierCodeForDisplay(canonical)
  return new Map((style ? [style] : first).map((field) => [field, shown]))
}

/** A slash may be part of a segment once the code has separators of its own. */
function splitCode(code: string): string[] {
  const canonical = code.includes(CODE_SEPARATOR) ? code : parseDisplayInputToCanonical(code)
  return canonical.split(CODE_SEPARATOR).map((segment) => segment.trim())
}

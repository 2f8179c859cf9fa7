/** What lines are called, and what is typed into them: people speak of "第2行数量" on every screen with lines. */

import { isValidSpecQuantity } from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import type { HandlerAnswer, SnapshotBundle } from './bundle'
import { registerNumericInputField, registerPriceInputField } from './operables'

export interface LineName {
  readonly place: string
  /** Empty for goods without one. */
  readonly code: string
  readonly label: string
}

interface LineField {
  /** The part of the target's path that all controls of the line share. */
  readonly prefix: string
  readonly name: LineName
  readonly value: number | null | undefined
  readonly onSet: (value: number) => HandlerAnswer
}

export function nameLine(index: number, productCode: string): LineName {
  const place = `第${index + 1}行`
  const code = formatIdentifierCodeForDisplay(productCode)
  return { place, code, label: code ? `${place} ${code}` : place }
}

export function registerLineQuantity(
  bundle: SnapshotBundle,
  { prefix, name: { place, label }, value, onSet }: LineField,
): void {
  registerNumericInputField(bundle, `${prefix}/qty`, `${label} 数量`, value, onSet, {
    aliases: [`${place}数量`],
    accept: isValidSpecQuantity,
  })
}

export function registerLinePrice(
  bundle: SnapshotBundle,
  { prefix, name: { place, label }, value, onSet }: LineField,
): void {
  registerPriceInputField(bundle, `${prefix}/price`, `${label} 单价`, value, onSet, {
    aliases: [`${place}单价`, `${place}价格`],
  })
}

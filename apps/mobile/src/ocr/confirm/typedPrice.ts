import { isWritableUnitPrice, readTypedNumber } from '@corvane/shared/money'
import { tellRefusedText } from '../../cart/ui/edit/refusedText'

/** Undefined for a text that is no price; the user is told. */
export function takeTypedPrice(text: string): number | undefined {
  const price = readTypedNumber(text)
  if (isWritableUnitPrice(price)) return price
  if (text.trim() !== '') tellRefusedText(text)
  return undefined
}

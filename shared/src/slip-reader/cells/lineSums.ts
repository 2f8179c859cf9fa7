import {
  parseHandwrittenPrice,
  parsePurchaseOcrQuantity,
} from '../../recognition/slips/handwrittenNumbers'
import { isPurchaseOcrSizeMatrixHeader } from '../../recognition/slips/slipColumns'

/** Whether sizes, quantity, price and amount of a line agree; undefined where too little of them was written. */
export function addsUp(line: readonly string[], names: readonly string[]): boolean | undefined {
  const textIn = (...wanted: readonly string[]) =>
    line[names.findIndex((name) => wanted.includes(name))] ?? ''
  const sizes = line.filter(
    (text, column) => text !== '' && isPurchaseOcrSizeMatrixHeader(names[column] ?? ''),
  )
  const price = parseHandwrittenPrice(textIn('单价'))
  const amount = parseHandwrittenPrice(textIn('金额', '小计'))
  const quantity = parsePurchaseOcrQuantity(textIn('数量'))
  const counts = [
    ...(sizes.length === 0 ? [] : [sizes.map(parsePurchaseOcrQuantity).reduce((a, b) => a + b)]),
    ...(quantity === 0 ? [] : [quantity]),
  ]
  const [pieces] = counts
  if (pieces === undefined) return undefined
  const isPaid = price && amount ? Math.abs(pieces * price - amount) < 0.01 : undefined
  if (counts.length < 2) return isPaid
  return isPaid !== false && counts.every((count) => count === pieces)
}

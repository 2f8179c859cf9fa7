/** Quantities and prices as people write them on a slip: 12⁵, 12·5, 2x5=10, 3件. */

const RAISED_DIGITS = '⁰¹²³⁴⁵⁶⁷⁸⁹'
const NUMBER_WITH_RAISED_DECIMALS = new RegExp(`(\\d+)([${RAISED_DIGITS}]+)`, 'g')

export function normalizeOcrHandwrittenDecimalInput(text: string): string {
  return text
    .replace(
      NUMBER_WITH_RAISED_DECIMALS,
      (_, whole: string, raised: string) => `${whole}.${lowerDigits(raised)}`,
    )
    .replace(/(\d)\s*[·•‧．。]\s*(\d)/g, '$1.$2')
}

/** 2x5 counts ten pieces; what stands behind an equals sign is the count itself. */
export function parsePurchaseOcrQuantity(text: string): number {
  const count = normalizeOcrHandwrittenDecimalInput(text)
    .split(/[=＝]/)
    .filter((part) => /\d/.test(part))
    .at(-1)
  const factors = (count ?? '').split(/[x×*]/i).filter((factor) => /\d/.test(factor))
  if (factors.length === 0) return 0
  return factors.reduce((product, factor) => product * (readLeadingDecimal(factor) ?? 0), 1)
}

export function parseHandwrittenPrice(text: string): number | undefined {
  return readLeadingDecimal(normalizeOcrHandwrittenDecimalInput(text))
}

function lowerDigits(raised: string): string {
  return Array.from(raised, (digit) => RAISED_DIGITS.indexOf(digit)).join('')
}

/** Currency signs, units and thousands separators are skipped. */
function readLeadingDecimal(text: string): number | undefined {
  const number = Number.parseFloat(text.replace(/[^\d.+-]/g, ''))
  return Number.isFinite(number) ? number : undefined
}

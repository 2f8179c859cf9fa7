/** Numbers as people, their keyboards and their scanners put them into a field. */

/** The number that the whole text stands for, as 1,280 and １０ and 12。5 do. Undefined for everything else. */
export function readTypedNumber(typed: string): number | undefined {
  const text = toPlainNumber(typed)
  if (isScannedCode(typed) || !/^(?:\d+\.?\d*|\.\d+)$/.test(text)) return undefined
  const number = Number(text)
  return Number.isFinite(number) ? number : undefined
}

/** For what is counted: 2.5 is none, and neither is "12件". */
export function readTypedWholeNumber(typed: string): number | undefined {
  const number = /^\d+$/.test(toPlainDigits(typed)) ? readTypedNumber(typed) : undefined
  return Number.isSafeInteger(number) ? number : undefined
}

/** A scanner types into whatever field has the focus. Who means so much money writes 12,000,000. */
export function isScannedCode(typed: string): boolean {
  return /^[\d０-９]{8,}$/.test(typed.trim())
}

/** Chinese keyboards type wide digits, and 。 for the point. Commas count only where they part thousands. */
export function toPlainDigits(typed: string): string {
  const text = typed
    .trim()
    .replace(/[０-９．，]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - WIDE_OFFSET))
    .replace(/[。｡]/g, '.')
  return /^\d{1,3}(?:,\d{3})+(?:\.\d*)?$/.test(text) ? text.replaceAll(',', '') : text
}

/** The same for a whole number: in 72,5 the comma is the point. */
export function toPlainNumber(written: string): string {
  return toPlainDigits(written).replace(/^(\d+),(\d{1,2})$/, '$1.$2')
}

const WIDE_OFFSET = 0xfee0

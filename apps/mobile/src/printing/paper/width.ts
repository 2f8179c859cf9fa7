/** Which characters a receipt printer has, and how many columns a text takes on its paper. */

import iconv from 'iconv-lite'

/** What stands on paper for a character that printers don't have. */
const THERMAL_PRINT_CHAR_SUBSTITUTIONS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    '×': '✕✖✗✘⨯☓❌⛔',
    '√': '✅',
    '￥': '¥',
    L: '£',
    c: '¢',
    W: '₩',
    R: '₹',
    // The minus sign and the hyphen that doesn't break.
    '-': '\u2212\u2011',
    '·': '•‧∙',
    '"': '«»',
    '2': '²',
    '3': '³',
    '1/2': '½',
    '1/4': '¼',
    '3/4': '¾',
    '1/3': '⅓',
    '2/3': '⅔',
    '1/8': '⅛',
    '3/8': '⅜',
    '5/8': '⅝',
    '7/8': '⅞',
    心: '♥❤',
    '◆': '♦♣♠',
    '*': '♪♫🔥',
    '→': '⇒',
    '←': '⇐',
    '←→': '⇔↔',
    '(C)': '©',
    '(R)': '®',
    TM: '™',
    '(P)': '℗',
    '※': '¶',
    '+': '†‡',
    '℡': '☎📞',
    好: '👍',
    '^_^': '😀',
  }).flatMap(([printed, characters]) =>
    [...characters].map((character) => [character, printed] as const),
  ),
)

interface Printed {
  readonly text: string
  readonly width: number
}

/** Every receipt measures the same few hundred characters again and again. */
const printedCharacters = new Map<string, Printed>()

/** "?" for what a printer doesn't have, and for what it would take as a command. */
export function normalizeThermalPrintText(text: string): string {
  return [...text].map((character) => printed(character).text).join('')
}

/** In columns: a Chinese character takes two of them, a Latin letter or a digit one. */
export function getDisplayWidth(text: string): number {
  let width = 0
  for (const character of text) width += printed(character).width
  return width
}

export function encodeText(text: string, encoding: string): Uint8Array {
  return iconv.encode(text, encoding)
}

function printed(character: string): Printed {
  const known = printedCharacters.get(character)
  if (known) return known
  const text = normalizeThermalPrintChar(character)
  const found = { text, width: encodeText(text, MEASURED_ENCODING).length }
  printedCharacters.set(character, found)
  return found
}

const MEASURED_ENCODING = 'gb18030'

function normalizeThermalPrintChar(character: string): string {
  const substitute = THERMAL_PRINT_CHAR_SUBSTITUTIONS.get(character)
  if (substitute) return substitute
  // A remark must not cut the paper or open the cash drawer.
  if (isControl(character)) return '?'
  return encodeText(character, MEASURED_ENCODING).length <= 2 ? character : '?'
}

function isControl(character: string): boolean {
  const code = character.codePointAt(0) ?? 0
  return (code < 0x20 && !'\t\n\r'.includes(character)) || (code >= 0x7f && code < 0xa0)
}

/** Text as outlines. Its letters come with the packages, since a machine may have no Chinese font. */

import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { create, type Font } from 'fontkitten'

/** Only the thinnest letters of these fonts can be read: ink along their edges, in units of the font, makes usual ones. */
const PRINTS = {
  plain: { font: 'noto-sans-sc', ink: 30 },
  bold: { font: 'noto-sans-sc', ink: 70 },
  book: { font: 'noto-serif-sc', ink: 20 },
} as const

export type Print = keyof typeof PRINTS

export interface PrintedText {
  readonly text: string
  readonly x: number
  readonly y: number
  readonly size: number
  readonly print?: Print
}

/** As SVG. A letter that the font lacks is an empty box. */
export function printText({ text, x, y, size, print = 'plain' }: PrintedText): string {
  let right = 0
  const outlines = [...text].map((letter) => {
    const raised = RAISED_DIGITS.indexOf(letter)
    const { path, advanceWidth } = findGlyph(raised < 0 ? letter : String(raised), print)
    const [size, height] = raised < 0 ? [1, 0] : [0.6, 350]
    const left = right
    right += advanceWidth * size
    return `<path transform="translate(${left} ${height}) scale(${size})" d="${path.toSVG()}"/>`
  })
  const scale = size / UNITS
  const ink = `stroke="#000" stroke-linejoin="round" stroke-width="${PRINTS[print].ink}"`
  return `<g transform="translate(${x} ${y}) scale(${scale} ${-scale})" ${ink}>${outlines.join('')}</g>`
}

const UNITS = 1000
/** The fonts lack most of them. */
const RAISED_DIGITS = '⁰¹²³⁴⁵⁶⁷⁸⁹'
const openFonts = new Map<Print, readonly Font[]>()

function findGlyph(letter: string, print: Print) {
  const parts = openFonts.get(print) ?? openFont(print)
  openFonts.set(print, parts)
  const codePoint = letter.codePointAt(0) ?? 0
  const part = parts.find((font) => font.hasGlyphForCodePoint(codePoint)) ?? parts[0]
  if (!part) throw new Error(`${PRINTS[print].font} is empty`)
  return part.glyphForCodePoint(codePoint)
}

/** It comes in a hundred parts, so that pages load only the letters that they show. */
function openFont(print: Print): readonly Font[] {
  // Every command runs in the folder of the whole.
  const folder = join('node_modules/@fontsource-variable', PRINTS[print].font, 'files')
  return readdirSync(folder).flatMap((file) => {
    const font = create(readFileSync(join(folder, file)))
    return font.isCollection ? [] : [font]
  })
}

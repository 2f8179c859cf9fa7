/** Photos of printed text. Its letters come with the packages, since a machine may have no Chinese font. */

import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { create, type Font } from 'fontkitten'
import sharp from 'sharp'

/** Only the thinnest letters of these fonts can be read: ink along their edges, in units of the font, makes usual ones. */
const PRINTS = {
  plain: { font: 'noto-sans-sc', ink: 30 },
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

/** As SVG. */
export function printText({ text, x, y, size, print = 'plain' }: PrintedText): string {
  let right = 0
  const outlines = [...text].map((letter) => {
    const { path, advanceWidth } = findGlyph(letter, print)
    const left = right
    right += advanceWidth
    return `<path transform="translate(${left})" d="${path.toSVG()}"/>`
  })
  const scale = size / UNITS
  const ink = `stroke="#000" stroke-linejoin="round" stroke-width="${PRINTS[print].ink}"`
  return `<g transform="translate(${x} ${y}) scale(${scale} ${-scale})" ${ink}>${outlines.join('')}</g>`
}

/** As a data address. */
export async function photograph(svg: string, tilt = 0): Promise<string> {
  // Strangers' files may not be of this kind.
  sharp.unblock({ operation: ['VipsForeignLoadSvgBuffer'] })
  const photo = sharp(Buffer.from(svg))
    .rotate(tilt, { background: '#5b4a3c' })
    .jpeg({ quality: 80 })
  return `data:image/jpeg;base64,${(await photo.toBuffer()).toString('base64')}`
}

const UNITS = 1000
const openFonts = new Map<Print, readonly Font[]>()

function findGlyph(letter: string, print: Print) {
  const parts = openFonts.get(print) ?? openFont(print)
  openFonts.set(print, parts)
  const codePoint = letter.codePointAt(0) ?? 0
  const part = parts.find((font) => font.hasGlyphForCodePoint(codePoint))
  if (!part) throw new Error(`The font has no ${letter}`)
  return part.glyphForCodePoint(codePoint)
}

/** A font comes in a hundred parts, so that browsers load only the letters of their page. */
function openFont(print: Print): readonly Font[] {
  // Every command runs in the folder of the whole.
  const folder = join('node_modules/@fontsource-variable', PRINTS[print].font, 'files')
  return readdirSync(folder).flatMap((file) => {
    const font = create(readFileSync(join(folder, file)))
    return font.isCollection ? [] : [font]
  })
}

/** Letters as people write them, photographed, with what they are. */

import type { Font, Glyph } from 'fontkitten'
import sharp from 'sharp'
import { createRandom, type Random } from '../../apps/server/src/seeds/random'
import { findInk, type Mark } from '../../shared/src/slip-reader/ink/ink'
import { cutInk, type Inked, measureLetter } from '../../shared/src/slip-reader/ink/letterFeatures'
import { LETTERS } from '../../shared/src/slip-reader/ink/letterShapes'

export interface TaughtLetter {
  readonly features: Float32Array
  /** Its place among the letters, or behind them for what is none. */
  readonly kind: number
}

const NONE = LETTERS.length
const DIGITS = LETTERS.slice(0, 10)
/** Of the height of a letter. */
const STEP = 2.6
const TIMES = { digits: 3, struck: 16, touching: 20 } as const
const PAPERS = ['#f4f1e8', '#d8d4c8', '#c9c4b6'] as const

interface Drawn {
  readonly svg: string
  readonly left: number
  readonly right: number
}

/** What of a font is used. */
export type Hand = Pick<Font, 'unitsPerEm'> & {
  readonly glyphForCodePoint: (codePoint: number) => Shape
}
interface Shape {
  readonly bbox: Pick<Glyph['bbox'], 'minX' | 'minY' | 'maxX' | 'maxY'>
  readonly path: Pick<Glyph['path'], 'commands'>
}

/** All letters once, digits more often, some crossed out, and pairs that touch: by one hand, which the seed tells. */
export async function drawLetters(font: Hand, seed: number): Promise<readonly TaughtLetter[]> {
  const random = createRandom(seed)
  const height = random.between(17, 42)
  const write = chooseHand(font, height, random)
  const step = height * STEP
  let [x, ink] = [height * 1.5, '']
  const place = (...drawn: readonly string[]) => {
    ink += drawn.join('')
    x += step
    return x - step
  }
  const single = [...(LETTERS + DIGITS.repeat(TIMES.digits))].map((letter) => ({
    kind: LETTERS.indexOf(letter),
    start: place(write(letter, x).svg),
  }))
  const struck = Array.from({ length: TIMES.struck }, () => {
    const { svg, right } = write(random.pick([...DIGITS]), x)
    return { kind: NONE, start: place(svg, strike(x, right, height, random)) }
  })
  const touching = Array.from({ length: TIMES.touching }, () => {
    const [first, second] = [
      random.pick([...LETTERS, ...DIGITS, ...DIGITS]),
      random.pick([...DIGITS]),
    ]
    const one = write(first, x)
    const other = write(second, one.right + height * (0.04 - random.next() * 0.16))
    const border = (one.right + other.left) / 2
    return { first, second, border, end: other.right, start: place(one.svg, other.svg) }
  })
  const marks = await photograph(ink, { width: x, height }, random)
  const marksAt = (start: number) =>
    marks.filter(({ left, right }) => {
      const middle = (left + right) / 2
      return middle > start - step * 0.4 && middle < start + step * 0.75
    })
  const teach = (own: readonly Inked[], kind: number): readonly TaughtLetter[] =>
    own.length > 0 ? [{ features: measureLetter(own), kind }] : []
  return [
    ...[...single, ...struck].flatMap(({ start, kind }) => teach(marksAt(start), kind)),
    ...touching.flatMap(({ first, second, border, end, start }) => {
      const [mark, ...others] = marksAt(start)
      if (!mark || others.length > 0) return []
      const [before, behind] = cutInk(mark, border + vary(random, height * 0.04))
      // Cut through the middle of a letter, none is whole.
      const [part] = cutInk(mark, (mark.left + border) / 2)
      const [, rest] = cutInk(mark, (border + end) / 2)
      const isWide = border - mark.left > height * 0.35 && end - border > height * 0.35
      return [
        ...teach(before, LETTERS.indexOf(first)),
        ...teach(behind, LETTERS.indexOf(second)),
        ...teach([mark], NONE),
        ...(isWide ? teach(random.happens(0.5) ? part : rest, NONE) : []),
      ]
    }),
  ]
}

function vary(random: Random, most: number): number {
  return (random.next() * 2 - 1) * most
}

/** Leaning, wide or thin as a whole, and each letter bent a little in its own way. */
function chooseHand(font: Hand, height: number, random: Random) {
  const glyphOf = (letter: string) => font.glyphForCodePoint(letter.codePointAt(0) ?? 0)
  const { bbox } = glyphOf('0')
  const scale = height / (bbox.maxY - bbox.minY)
  const unit = font.unitsPerEm * 0.6
  const [slant, width] = [vary(random, 0.3), 1 + vary(random, 0.25)]
  const pen = random.next() * height * 0.07

  const bend = () => {
    const [wide, high] = [vary(random, 0.1), vary(random, 0.1)]
    const [startX, startY, oftenX, oftenY] = [6.3, 6.3, 6, 6].map((most) => random.next() * most)
    const turn = vary(random, 0.14)
    const size = scale * unit * (1 + vary(random, 0.08))
    return (x: number, y: number) => {
      const up = (y + high * Math.sin((oftenY ?? 0) * x + (startY ?? 0))) * size
      const along =
        (x + wide * Math.sin((oftenX ?? 0) * y + (startX ?? 0))) * size * width + up * slant
      return [
        along * Math.cos(turn) - up * Math.sin(turn),
        -along * Math.sin(turn) - up * Math.cos(turn),
      ]
    }
  }
  return (letter: string, left: number): Drawn => {
    // Most people write a one as a mere stroke.
    if (letter === '1' && random.happens(0.35)) {
      const lean = vary(random, height * 0.1)
      const line = `M${left + lean} ${-height}Q${left + vary(random, 1.5)} ${-height / 2} ${left - lean} 0`
      return {
        svg: stroke(line, height * (0.06 + random.next() * 0.07)),
        left,
        right: left + height * 0.1,
      }
    }
    const glyph = glyphOf(letter)
    const outline = bendOutline(glyph, bend(), { left, unit })
    const right = left + (glyph.bbox.maxX - glyph.bbox.minX) * scale * width
    return { svg: `<path d="${outline}" stroke-width="${pen}"/>`, left, right }
  }
}

const COMMANDS = {
  moveTo: 'M',
  lineTo: 'L',
  quadraticCurveTo: 'Q',
  bezierCurveTo: 'C',
  closePath: 'Z',
} as const

function bendOutline(
  { path, bbox }: Shape,
  bend: (x: number, y: number) => readonly number[],
  { left, unit }: { readonly left: number; readonly unit: number },
): string {
  return path.commands
    .map(({ command, args }) => {
      const points = args.flatMap((x, at) => {
        if (at % 2 === 1) return []
        const [along = 0, up = 0] = bend((x - bbox.minX) / unit, (args[at + 1] ?? 0) / unit)
        return [left + along, up]
      })
      return COMMANDS[command] + points.map((own) => own.toFixed(2)).join(' ')
    })
    .join('')
}

function stroke(line: string, width: number): string {
  return `<path d="${line}" fill="none" stroke-linecap="round" stroke-width="${width}"/>`
}

function strike(start: number, end: number, height: number, random: Random): string {
  const [left, right] = [start - height * 0.12, end + height * 0.12]
  const line = (from: number, to: number) => `M${left} ${-height * from}L${right} ${-height * to}`
  const way = random.pick([
    line(0.3, 0.7) + line(0.55, 0.43),
    line(0.5, 0.56),
    line(0.12, 0.92),
    line(0, 1) + line(1, 0),
    line(0.2, 0.35) + line(0.5, 0.35) + line(0.5, 0.62) + line(0.8, 0.62),
  ])
  return stroke(way, height * (0.05 + random.next() * 0.05))
}

/** Found as the reader finds it. */
async function photograph(
  ink: string,
  { width, height }: Readonly<Record<'width' | 'height', number>>,
  random: Random,
): Promise<readonly Mark[]> {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${Math.ceil(width)}" height="${height * 3}">
    <rect width="100%" height="100%" fill="${random.pick(PAPERS)}"/>
    <g transform="translate(0 ${height * 2})" fill="#1c2f7a" stroke="#1c2f7a">${ink}</g></svg>`
  const { data, info } = await sharp(Buffer.from(svg))
    .blur(0.5 + random.next() * 0.5)
    .ensureAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true })
  for (let at = 0; at < data.length; at++) {
    data[at] = Math.max(0, Math.min(255, (data[at] ?? 0) + vary(random, 6)))
  }
  return findInk(
    { ...info, data },
    { toPhoto: (point) => point },
    { left: 0, right: info.width, top: height * 0.4, bottom: height * 2.8 },
    height * (0.85 + random.next() * 0.3),
  ).marks
}

/** Reads colours or sizes that share a cell with their pieces by their ink: 红1 黑5, M1 XL2. */

import { hasColorWord } from '../recognition/speech/spokenAttributes'
import { around, groupMarks, type InkReader, type Mark, UNREAD, widen } from './ink'
import { MARGIN } from './inkLetters'
import { readWords } from './inkText'
import type { WrittenCell } from './lookAlikes'
import { median } from './median'
import { readNumber } from './numberInk'
import type { LineReading } from './readings'
import type { Box } from './sheet'
import { type CountedInk, divideSizes } from './sizeInk'
import type { SlipCell } from './slipGrid'
import { isStraight } from './strokeShape'
import { isOfCounts } from './strokes'
import { COLOUR_LETTERS } from './writtenCounts'

interface ReadCounts {
  readonly cell: SlipCell
  readonly numbers: readonly WrittenCell[]
}

const STRETCH = 1.25
/** Among all letters, a one is a 一, and a 3 a 了 or a 子. */
const IN_COLOURS = new RegExp(`[\\d${[...COLOUR_LETTERS].join('').replace('子', '')}]`, 'u')
/** Of a letter's height: how far above and below its middle a letter always has ink. */
const CORE = 0.3
/** Of a letter's width, from the middle of one to that of the next: with a digit between them it is more. */
const WIDEST_STEP = 1.4
/** Of a letter's width: from its middle to its edge, and how far off an edge may be. */
const HALF = 0.5
const REACH = 0.9
/** Of a letter's width: a wider gap tells no more. */
const GAP = 0.12

/** Where no column counts the pieces, they stand behind their sizes, or their colours. */
export function findCountedColumn(names: readonly string[]): number {
  if (names.some(isOfCounts)) return -1
  const sizes = names.indexOf('尺码')
  return sizes >= 0 ? sizes : names.indexOf('颜色')
}

export function mayBeCounted(text: string, name: string): boolean {
  return name === '尺码' ? /[SMLX]/i.test(text) : hasColorWord(text)
}

export async function readCounts(
  cell: SlipCell | undefined,
  marks: readonly Mark[],
  name: string,
  reader: InkReader,
): Promise<ReadCounts> {
  const { letterHeight, read } = reader
  const box = around(marks)
  const parts =
    name === '尺码'
      ? divideSizes(marks, letterHeight)
      : divideColours(
          marks,
          await read(widen(box, letterHeight * MARGIN), {
            expected: IN_COLOURS,
            stretch: STRETCH,
          }),
          letterHeight,
        )
  if (!parts) {
    const text = cell?.text ?? UNREAD
    return { cell: { ...box, text, confidence: 1, isDoubtful: true }, numbers: [] }
  }
  const words: string[] = []
  const counts: { text: string; marks: readonly Mark[] }[] = []
  let isDoubtful = false
  for (const { word, ink, pieces } of parts) {
    const known = { ...around(ink), text: word, confidence: 0 }
    const own: SlipCell | undefined =
      name === '尺码' ? known : await readWords(known, ink, name, reader)
    if (own?.isDoubtful) isDoubtful = true
    const text = await readPieces(pieces, reader)
    words.push(`${own?.text ?? word}${text}`)
    counts.push({ text, marks: pieces })
  }
  const whole = { ...box, text: words.join(' '), confidence: 1, isDoubtful }
  return { cell: whole, numbers: counts.map((own) => ({ cell: whole, isShare: false, ...own })) }
}

/** Where all pieces are teens, they may be those of 红/3 黑/5. */
export function findSlashes(cells: readonly WrittenCell[]): readonly WrittenCell[] {
  const counted = cells.filter(({ text }) => text !== undefined)
  return counted.every(({ text = '' }) => /^1\d/.test(text)) ? counted : []
}

async function readPieces(marks: readonly Mark[], reader: InkReader): Promise<string> {
  if (groupMarks(marks, reader.letterHeight).length !== 1) return UNREAD
  // Behind a colour or size no stroke means none.
  if (marks.length === 1 && marks.every(({ rows }) => isStraight(rows))) return '1'
  const box = around(marks)
  const found = await reader.read(widen(box, reader.letterHeight * MARGIN))
  const { text, isGuess } = await readNumber({ ...box, ...found }, marks, '数量', reader)
  return !isGuess && /^[1-9]\d*$/.test(text) ? text : UNREAD
}

/** Undefined where something else stands between them. */
function divideColours(
  marks: readonly Mark[],
  { text, places }: Pick<LineReading, 'text' | 'places'>,
  letterHeight: number,
): readonly CountedInk[] | undefined {
  const { left, right } = widen(around(marks), letterHeight * MARGIN)
  const letters = [...text].flatMap((letter, at) =>
    /\p{Script=Han}/u.test(letter)
      ? [{ letter, x: left + (right - left) * (places[at] ?? 0) }]
      : [],
  )
  const width = median(
    letters.map(({ x }) => {
      const core = letterHeight * CORE
      const own = marks.filter((mark) => mark.left < x + core && mark.right > x - core)
      if (own.length === 0) return letterHeight
      const box = around(own)
      return Math.max(box.right - box.left, box.bottom - box.top)
    }),
  )
  const parts: CountedInk[] = []
  let from = 0
  let start = 0
  for (const [at, { x }] of letters.entries()) {
    const next = letters[at + 1]
    if (next && next.x - x < width * WIDEST_STEP) continue
    const begun = marks.filter((mark) => mark.left < x).length
    const end = findBorder(marks, x + width * HALF, width, begun)
    const after = next ? findBorder(marks, next.x - width * HALF, width, end) : marks.length
    if (end <= from) return undefined
    parts.push({
      word: letters
        .slice(start, at + 1)
        .map(({ letter }) => letter)
        .join(''),
      ink: marks.slice(from, end),
      pieces: marks.slice(end, after),
    })
    from = after
    start = at + 1
  }
  return parts.length > 0 ? parts : undefined
}

/** Before which mark a letter ends or begins that has its edge near `x`: where the gap is wide. */
function findBorder(marks: readonly Box[], x: number, width: number, first: number): number {
  let best = { at: first, merit: Number.NEGATIVE_INFINITY }
  for (let at = first; at <= marks.length; at++) {
    const before =
      at === 0 ? x - width * REACH : Math.max(...marks.slice(0, at).map((own) => own.right))
    const behind = marks[at]?.left ?? x + width * REACH
    const distance = Math.max(0, before - x, x - behind)
    const merit = Math.min((behind - before) / 2, width * GAP) - distance
    if (merit > best.merit) best = { at, merit }
  }
  return best.at
}

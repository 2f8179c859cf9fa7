/** Reads the text on a photo with two small models: one finds the lines, the other reads them. */

import { likelihoodOf } from './lineLikelihood'
import { type Corners, cutOut, type ModelInput, type Picture, type Point } from './picture'
import type { LineReading, ReadingWay, TextBlock } from './readings'
import { separateLines } from './stackedLines'
import { findTextAreas } from './textAreas'
import { findTurns, turnPicture } from './upright'

export interface ReaderModels {
  /** Tells of each pixel how likely it belongs to text. */
  readonly findText: (input: ModelInput) => Promise<Float32Array>
  /** Tells of each step along a line how likely each letter is. */
  readonly readLine: (input: ModelInput) => Promise<Float32Array>
  /** The letters that the second model knows, in its order. */
  readonly letters: readonly string[]
}

/** The finder was taught on pictures of about this size; larger ones take longer and gain nothing. */
const LONGEST_EDGE = 1600
const FINDER_SCALE = { mean: [0.485, 0.456, 0.406], deviation: [0.229, 0.224, 0.225] } as const
const LINE_SCALE = { mean: [0.5, 0.5, 0.5], deviation: [0.5, 0.5, 0.5] } as const
const LINE_HEIGHT = 48
const NARROWEST_LINE = 96
const WIDEST_LINE = 1600
/** Below it stands a spot mostly. */
const UNSURE = 0.5

/** A photo with its text upright. */
export interface Page {
  readonly picture: Picture
  readonly blocks: readonly TextBlock[]
}

export async function readPage(photo: Picture, models: ReaderModels): Promise<Page> {
  const lines = await findLines(photo, models)
  const turns = await findTurns(lines, async (line) => {
    return (await readLine(photo, line, models)).confidence
  })
  const picture = turnPicture(photo, turns)
  const areas = turns === 0 ? lines : await findLines(picture, models)
  const blocks: TextBlock[] = []
  for (const bbox of separateLines(picture, areas)) {
    const { text, confidence } = await readLine(picture, bbox, models)
    if (text !== '' && confidence >= UNSURE) blocks.push({ text, bbox, confidence })
  }
  return { picture, blocks }
}

export async function readLine(
  picture: Picture,
  corners: Corners,
  { readLine: ask, letters }: ReaderModels,
  { expected, stretch = 1 }: ReadingWay = {},
): Promise<LineReading> {
  const [topLeft, topRight, , bottomLeft] = corners
  const shape = distance(topLeft, topRight) / Math.max(1, distance(topLeft, bottomLeft))
  const filled = Math.min(WIDEST_LINE, Math.max(8, Math.round(LINE_HEIGHT * shape * stretch)))
  const width = Math.max(NARROWEST_LINE, Math.ceil(filled / 32) * 32)
  const size = { width, height: LINE_HEIGHT, filled }
  const likelihoods = await ask(cutOut(picture, corners, size, LINE_SCALE))
  const told = expected ? expect(likelihoods, letters, expected) : likelihoods
  return {
    ...spell(told, letters),
    likelihoodOf: (text) => likelihoodOf(text, told, letters),
  }
}

async function findLines(picture: Picture, { findText }: ReaderModels) {
  const scale = Math.min(1, LONGEST_EDGE / Math.max(picture.width, picture.height))
  const width = Math.max(32, Math.round((picture.width * scale) / 32) * 32)
  const height = Math.max(32, Math.round((picture.height * scale) / 32) * 32)
  const values = await findText(cutOut(picture, wholeOf(picture), { width, height }, FINDER_SCALE))
  const toPicture = ({ x, y }: Point): Point => ({
    x: (x * picture.width) / width,
    y: (y * picture.height) / height,
  })
  return findTextAreas({ width, height, values }).map(
    ([a, b, c, d]): Corners => [toPicture(a), toPicture(b), toPicture(c), toPicture(d)],
  )
}

function wholeOf({ width, height }: Picture): Corners {
  return [
    { x: 0, y: 0 },
    { x: width, y: 0 },
    { x: width, y: height },
    { x: 0, y: height },
  ]
}

/** The first kind means that there is no letter; a letter that goes on over several steps is one. */
function spell(likelihoods: Float32Array, letters: readonly string[]) {
  const kinds = letters.length + 1
  const spelled: string[] = []
  let sum = 0
  let before = 0
  for (let step = 0; step < likelihoods.length; step += kinds) {
    let kind = 0
    let most = likelihoods[step] ?? 0
    for (let other = 1; other < kinds; other++) {
      const own = likelihoods[step + other] ?? 0
      if (own <= most) continue
      most = own
      kind = other
    }
    if (kind !== 0 && kind !== before) {
      spelled.push(letters[kind - 1] ?? '')
      sum += most
    }
    before = kind
  }
  return {
    text: spelled.join('').trim(),
    confidence: spelled.length === 0 ? 0 : sum / spelled.length,
  }
}

/** What speaks for other letters speaks for those that look most like them. */
function expect(
  likelihoods: Float32Array,
  letters: readonly string[],
  expected: RegExp,
): Float32Array {
  const kinds = letters.length + 1
  const wanted = letters.flatMap((letter, index) => (expected.test(letter) ? [index + 1] : []))
  const told = new Float32Array(likelihoods.length)
  for (let step = 0; step < likelihoods.length; step += kinds) {
    const blank = likelihoods[step] ?? 0
    const inAll = wanted.reduce((sum, kind) => sum + (likelihoods[step + kind] ?? 0), 0)
    told[step] = blank
    for (const kind of wanted) {
      told[step + kind] = ((likelihoods[step + kind] ?? 0) / (inAll || 1)) * (1 - blank)
    }
  }
  return told
}

function distance(a: Point, b: Point): number {
  return Math.hypot(a.x - b.x, a.y - b.y)
}

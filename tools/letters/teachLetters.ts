/**
 * `npx tsx tools/letters/teachLetters.ts FONT.woff2... 0.json...9.json` teaches the reader of slips to tell letters by their
 * shape, and writes what it learned. It takes some ten minutes with twenty fonts that look like handwriting, and some in
 * print. N.json holds scans of the digit N by many people: {"data":[...]}, 28 by 28 numbers from 0 to 1 for each.
 */

import { readFileSync, writeFileSync } from 'node:fs'
import { create } from 'fontkitten'
import { createRandom } from '../../apps/server/src/seeds/random'
import { LETTERS, layer } from '../../shared/src/slip-reader/ink/letterShapes'
import { drawLetters, type TaughtLetter } from './drawLetters'
import { readScans, withScans } from './scannedDigits'

const TARGET = 'shared/src/slip-reader/ink/letterWeights.ts'
const SHEETS = 1440
/** What lies between what is seen and what is told. */
const HIDDEN = 96
const ROUNDS = 10
const BATCH = 128
const SPEED = 0.001
/** Without it the letters of these fonts would be learned by heart. */
const BLUR = 0.3

const [scanned, printed] = [true, false].map((isScan) =>
  process.argv.slice(2).filter((file) => file.endsWith('.json') === isScan),
)
const scans = (scanned ?? []).map(readScans)
const fonts = (printed ?? []).flatMap((file) => {
  const font = create(readFileSync(file))
  return font.isCollection ? [] : [font]
})
const taught: TaughtLetter[] = []
for (let sheet = 0; sheet < SHEETS; sheet++) {
  const font = fonts[sheet % fonts.length]
  if (!font) throw new Error('Name some fonts')
  const isScanned = scans.length > 0 && sheet % 2 === 0
  taught.push(...(await drawLetters(isScanned ? withScans(font, scans, sheet) : font, sheet)))
}
console.log(`${taught.length} letters are drawn`)

const random = createRandom(1)
const kinds = LETTERS.length + 1
const features = taught[0]?.features.length ?? 0

/** Numbers that are learned, with how they moved before. */
function createWeights(rows: number, columns: number, spread: number) {
  const size = rows * columns
  const values = Float32Array.from({ length: size }, () => drawNormal() * spread)
  return {
    values,
    slope: new Float32Array(size),
    speed: new Float32Array(size),
    size: new Float32Array(size),
  }
}
type Weights = ReturnType<typeof createWeights>

function drawNormal(): number {
  return Math.sqrt(-2 * Math.log(1 - random.next())) * Math.cos(2 * Math.PI * random.next())
}
const noise = Float32Array.from({ length: 1 << 16 }, () => drawNormal() * BLUR)

const toHidden = createWeights(features, HIDDEN, Math.sqrt(2 / features))
const hidden = createWeights(1, HIDDEN, 0)
const toLetters = createWeights(HIDDEN, kinds, Math.sqrt(2 / HIDDEN))
const letters = createWeights(1, kinds, 0)
const all = [toHidden, hidden, toLetters, letters]

/** Adds to the slopes what this letter asks for; tells whether it was known. */
function learn({ features: seen, kind }: TaughtLetter): boolean {
  const start = random.between(0, noise.length - 1)
  const blurred = seen.map((own, at) =>
    Math.max(0, own + (noise[(start + at) % noise.length] ?? 0)),
  )
  const inner = layer(blurred, toHidden.values, hidden.values).map((own) => Math.max(0, own))
  const told = layer(inner, toLetters.values, letters.values)
  const most = Math.max(...told)
  const shares = told.map((own) => Math.exp(own - most))
  const sum = shares.reduce((a, b) => a + b, 0)
  const faults = shares.map((own, at) => own / sum - (at === kind ? 1 : 0))
  const back = new Float32Array(HIDDEN)
  for (const [row, own] of inner.entries()) {
    if (own === 0) continue
    for (let at = 0; at < kinds; at++) {
      const place = row * kinds + at
      const fault = faults[at] ?? 0
      toLetters.slope[place] = (toLetters.slope[place] ?? 0) + own * fault
      back[row] = (back[row] ?? 0) + (toLetters.values[place] ?? 0) * fault
    }
  }
  for (const [row, own] of blurred.entries()) {
    if (own === 0) continue
    for (let at = 0; at < HIDDEN; at++) {
      const place = row * HIDDEN + at
      toHidden.slope[place] = (toHidden.slope[place] ?? 0) + own * (back[at] ?? 0)
    }
  }
  add(hidden.slope, back)
  add(letters.slope, faults)
  return told[kind] === most
}

function add(to: Float32Array, own: Float32Array): void {
  for (const [at, value] of own.entries()) to[at] = (to[at] ?? 0) + value
}

/** Each weight moves by how steady its slope is, not by how steep (Adam). */
function move({ values, slope, speed, size }: Weights, step: number, pace: number): void {
  const [begun, spread] = [1 - 0.9 ** step, 1 - 0.999 ** step]
  for (let at = 0; at < values.length; at++) {
    const own = (slope[at] ?? 0) / BATCH
    const moving = 0.9 * (speed[at] ?? 0) + 0.1 * own
    const usual = 0.999 * (size[at] ?? 0) + 0.001 * own * own
    speed[at] = moving
    size[at] = usual
    values[at] = (values[at] ?? 0) - (pace * moving) / begun / (Math.sqrt(usual / spread) + 1e-8)
    slope[at] = 0
  }
}

let step = 0
for (let round = 0; round < ROUNDS; round++) {
  let known = 0
  const mixed = random.pickSome(taught, taught.length)
  for (const [at, letter] of mixed.entries()) {
    if (learn(letter)) known++
    if (at % BATCH !== BATCH - 1) continue
    step++
    for (const weights of all) move(weights, step, SPEED * (1 - round / ROUNDS))
  }
  console.log(`round ${round + 1}: ${((known / taught.length) * 100).toFixed(1)} % known`)
}

/** A byte for each. */
function pack({ values }: Weights): string {
  const scale = values.reduce((most, own) => Math.max(most, Math.abs(own)), 0) / 127
  const bytes = Int8Array.from(values, (own) => Math.round(own / scale))
  const text = Buffer.from(bytes.buffer).toString('base64')
  return `{\n    scale: ${scale.toPrecision(6)},\n    values:\n      '${text}',\n  }`
}
writeFileSync(
  TARGET,
  `/** Written by \`tools/letters/teachLetters.ts\`. */

export const LETTER_WEIGHTS = {
  toHidden: ${pack(toHidden)},
  hidden: ${pack(hidden)},
  toLetters: ${pack(toLetters)},
  letters: ${pack(letters)},
} as const
`,
)

/*
 * Checks how digits are told by the shape of their ink, and how that shape is weighed against what
 * a reader says. The ink is drawn by `write`, and its marks go either straight to the shape
 * functions or into cells that are compared with one another. Where a reader is needed, a plain
 * object answers with fixed texts and logarithmic likelihoods, so no model runs and each outcome
 * follows from the drawn ink and the numbers in the row.
 */
import { expect, test } from 'vitest'
import { around } from './ink'
import { readWords } from './inkText'
import { compareWithInk, spellByShape } from './letterShapes'
import { findLikelyNumber } from './likelyNumber'
import { findConfirmed, findDisputed, mayBeginWithLetter } from './lookAlikes'
import { readNumber } from './numberInk'
import type { ReadingWay } from './readings'
import { HEIGHT, write } from './testInk'

test.each([
  ['digits apart', '2647', 0.9, '2647', '2641'],
  ['two that touch', '26', 0.55, '26', '24'],
  ['a one beside others', '716', 0.8, '716', '76'],
  ['digits with a dash', '26-47', 0.9, '26-47', '26-41'],
])('tells what is written from what was misread: %s', (_name, written, gap, right, wrong) => {
  const fitOf = compareWithInk(write(written, gap), HEIGHT)
  expect(fitOf(right)).toBeGreaterThan(0.6)
  expect(fitOf(wrong)).toBeLessThan(0.2)
})

test('spells a code that the model can’t read', () => {
  // The dash is drawn but left out of the spelling.
  expect(spellByShape(write('2-7462', 0.9), HEIGHT)).toBe('27462')
})

test('what was crossed out is no digit', () => {
  for (const digit of ['2', '6', '7']) {
    expect(compareWithInk(write(digit, 1), HEIGHT)(digit)).toBeGreaterThan(0.6)
    expect(compareWithInk(write(digit, 1, true), HEIGHT)(digit)).toBeLessThan(0.3)
  }
})

test.each([
  ['a cross means none', write('X', 1), 'X'],
  ['a number that was crossed out is asked about', write('26', 0.55, true), '?'],
  ['so is one with another beside it', write('X1', 0.9), '?'],
])('reads a cross among pieces: %s', async (_name, marks, read) => {
  const reader = {
    letterHeight: HEIGHT,
    findInk: () => ({ marks: [], rules: [] }),
    read: async () => ({
      text: 'X',
      confidence: 0.6,
      weakest: 0.6,
      places: [],
      // With all texts equally likely, only the fit to the ink sets the candidates apart.
      likelihoodOf: () => 0,
    }),
  }
  // The cell gets the box of the first mark alone, while `readNumber` takes its own box from all
  // marks.
  const { left = 0, right = 0, top = 0, bottom = 0 } = marks[0] ?? {}
  const cell = { left, right, top, bottom, text: 'X', confidence: 0.6 }
  expect((await readNumber(cell, marks, 'M', reader)).text).toBe(read)
})

// A row without `read` expects no clear number. In the last one 26 leads by far, but 28 was known
// and is as long, so it stays disputed.
test.each<[name: string, known: string, told: Readonly<Record<string, number>>, read?: string]>([
  ['all say the same', '26', { 26: -0.1, 28: -6 }, '26'],
  ['the ink tells of two that are as likely', '26', { 26: -0.7, 28: -0.7 }, '26'],
  ['the ink speaks for another', '28', { 28: -0.1, 26: -6 }],
  ['it was found as another', '28', { 26: -0.1, 28: -5 }],
])('the number that ink most likely is: %s', async (_name, known, told, read) => {
  // The fit takes off at most about 9.2, the logarithm of 0.0001, so a listed text at -6 stays
  // above -15.3, ahead of unlisted ones at -20.
  const likelihoodOf = (text: string) => told[text] ?? -20
  // Keys that are whole numbers come in ascending order and the sort is stable, so the tie at -0.7
  // gives 26.
  const [text = ''] = Object.keys(told).sort((a, b) => likelihoodOf(b) - likelihoodOf(a))
  const reader = {
    letterHeight: HEIGHT,
    findInk: () => ({ marks: [], rules: [] }),
    read: async () => ({ text, confidence: 1, weakest: 1, places: [], likelihoodOf }),
  }
  const likely = await findLikelyNumber(known, write('26', 0.9), 'pieces', reader)
  expect(likely?.isClear ? likely.text : undefined).toBe(read)
})

// A lead of 6 is needed between 27 and 21. In the first row the fit can give 27 at most 9.2, less
// the 3.5 it is behind: 5.7 is too little.
test.each([
  ['a seven that may be a one', { 27: -3.5, 21: 0 }, false],
  ['a seven that is none', { 27: -0.1, 21: -5 }, true],
])('a price has %s', async (_name, told, isClear) => {
  const likelihoodOf = (text: string) => new Map(Object.entries(told)).get(text) ?? -20
  const reader = {
    letterHeight: HEIGHT,
    findInk: () => ({ marks: [], rules: [] }),
    read: async () => ({ text: '27', confidence: 1, weakest: 1, places: [], likelihoodOf }),
  }
  const marks = write('27', 0.9)
  expect(await findLikelyNumber('27', marks, 'money', reader)).toMatchObject({
    text: '27',
    isClear,
  })
})

test('an open 4 is no F in a size of numbers', async () => {
  const marks = write('42', 0.9)
  const readAs = (text: string) => ({
    text,
    confidence: 1,
    weakest: 1,
    places: [],
    likelihoodOf: (own: string) => (own === text ? 0 : -20),
  })
  const reader = {
    letterHeight: HEIGHT,
    findInk: () => ({ marks: [], rules: [] }),
    // F2 is the answer only where the expected signs allow an F.
    read: async (_box: unknown, way?: ReadingWay) => readAs(way?.expected?.test('F') ? 'F2' : '42'),
  }
  const cell = { ...around(marks), text: 'F2', confidence: 1 }
  expect(await readWords(cell, marks, '尺码', reader)).toMatchObject({
    text: '42',
    isDoubtful: false,
  })
})

function cellOf(text: string, written: string, isGuess = false) {
  const marks = write(written, 0.9)
  return { marks, isShare: isGuess, cell: { ...around(marks), text, confidence: 1, isGuess } }
}

// Two like digits are needed, and all must be read the same: `//4` gives two strokes read as 1,
// while `47>41` is drawn as 47 but read as 41, which spoils the 7.
test.each([
  ['a stroke that leans as others do', '1', '/', ['//4']],
  ['one that leans further', '1', '/', ['114'], false],
  ['one among others that mean none', '1', '/', ['//4'], false, 0],
  ['digits that look like others', '26', '26', ['26', '62']],
  ['one that was read otherwise, too', '27', '27', ['22', '77', '47>41'], false],
])(
  'what is hard to read is confirmed by the same hand: %s',
  (_name, text, written, others, isConfirmed = true, blanks = 1) => {
    const guess = cellOf(text, written, true)
    const known = others.map((other) => {
      const [drawn = '', read = drawn.replaceAll('/', '1')] = other.split('>')
      return cellOf(read, drawn)
    })
    const blank = { marks: [], isShare: true, cell: undefined }
    // One blank share offsets the one guessed stroke; with none, the stroke may itself mean
    // nothing was bought.
    const cells = [guess, ...known, ...Array.from({ length: blanks }, () => blank)]
    expect(findConfirmed(cells, HEIGHT).has(guess.cell)).toBe(isConfirmed)
  },
)

test('a digit is disputed whose like was mostly read as another one', () => {
  const cells = [cellOf('K127', 'X127'), cellOf('红1', 'X1'), cellOf('47', '47')]
  const [wrong, wrongColour] = [cellOf('2', '7'), cellOf('蓝7', 'X1')]
  expect(findDisputed(cells, HEIGHT)).toEqual(new Set())
  // Both sevens in the first cells outvote the 2 drawn as a 7. Each of them has one like it that
  // agrees and one that doesn't, and a tie disputes nothing.
  expect(findDisputed([...cells, wrong, wrongColour], HEIGHT)).toEqual(
    new Set([wrong.cell, wrongColour.cell]),
  )
})

test('codes that all begin with the same digit are asked about where it may as well be a letter', () => {
  const mayBe = (...codes: readonly (readonly [text: string, written: string])[]) =>
    mayBeginWithLetter(
      codes.map(([text, written]) => cellOf(text, written)),
      HEIGHT,
    )
  // The third pair fails before any ink is judged, as its codes begin with different digits.
  expect([
    mayBe(['4127', 'X127'], ['4172', 'X172']),
    mayBe(['4127', '4127'], ['4172', '4172']),
    mayBe(['4127', 'X127'], ['7172', '7172']),
  ]).toEqual([true, false, false])
})

import { expect, test } from 'vitest'
import { around, type Mark } from '../ink/ink'
import { cutInk } from '../ink/letterFeatures'
import { compareWithInk } from '../ink/letterShapes'
import { isStruckOut } from '../ink/struckOut'
import { HEIGHT, write } from '../ink/testInk'
import type { Box } from '../page/sheet'
import { decide } from './decide'
import { findLikelyNumber } from './likelyNumber'
import { readNumber } from './numberInk'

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

test('what was crossed out is no digit', () => {
  for (const digit of ['2', '6', '7']) {
    expect(compareWithInk(write(digit, 1), HEIGHT)(digit)).toBeGreaterThan(0.6)
    expect(compareWithInk(write(digit, 1, 2), HEIGHT)(digit)).toBeLessThan(0.3)
  }
})

/** The stroke through it hardly goes beyond it. */
function crossShortly(digit: string): readonly Mark[] {
  const { left, right } = around(write(digit, 1))
  return write(digit, 1, 1)
    .flatMap((mark) => cutInk(mark, left - 2)[1])
    .flatMap((mark) => cutInk(mark, right + 2)[0])
    .map((mark) => ({ ...mark, cell: 0 }))
}

test('a stroke through a digit strikes it out, and its own strokes do not', () => {
  const struck = (draw: (sign: string) => readonly Mark[]) =>
    [...'12467-'].filter((sign) => draw(sign).every((mark) => isStruckOut(mark, HEIGHT))).join('')
  expect([
    struck((sign) => write(sign, 1)),
    struck((sign) => write(sign, 1, 1)),
    struck(crossShortly),
  ]).toEqual(['', '1267', '12'])
})

function move(marks: readonly Mark[], by: number): readonly Mark[] {
  return marks.map((own) => ({ ...own, left: own.left + by, right: own.right + by }))
}

/** Whatever it is shown, it reads the same. */
function readerOf(text: string) {
  const likelihoodOf = (other: string) => (other === text ? 0 : -20)
  return {
    letterHeight: HEIGHT,
    findInk: () => ({ marks: [], rules: [], lying: [] }),
    read: async () => ({ text, confidence: 1, likelihoodOf }),
  }
}

test.each([
  ['a number that was struck out is gone', write('6', 1, 1), { text: '2', isDoubtful: true }],
  ['so is one whose stroke ends with it', crossShortly('2'), { text: '2', isDoubtful: true }],
  ['a 4 is not struck out by its bar', write('4', 1), { text: '42', isDoubtful: false }],
  ['what stands apart may be gone', move(write('7', 1), -2), { text: '72', isDoubtful: true }],
  ['a narrow 1 belongs to it', move(write('1', 1), 10), { text: '12', isDoubtful: false }],
  ['a minus counts', write('-', 1), { text: '-2' }],
])('of a 2 that was found without what stands before it, %s', async (_name, before, read) => {
  const found = move(write('2', 1), 30)
  const cell = { ...around(found), text: '2', confidence: 1 }
  const marks = [...before, ...found]
  expect(await readNumber(cell, marks, '数量', readerOf(read.text))).toMatchObject(read)
})

test('what seems to be a digit behind the number that was found may be a tick', async () => {
  const marks = write('21', 0.9)
  const cell = { ...around(marks), text: '2', confidence: 1 }
  const read = { text: '21', isDoubtful: true }
  expect(await readNumber(cell, marks, '数量', readerOf(read.text))).toMatchObject(read)
})

test.each([
  [-0.1, false],
  [-2, true],
])('a price that no other is as likely as has to be likely itself: %d', async (own, isDoubtful) => {
  const marks = write('472', 0.9)
  const cell = { ...around(marks), text: '472', confidence: 1 }
  const likelihoodOf = (text: string) => (text === '472' ? own : -20)
  const read = async () => ({ text: '472', confidence: 1, likelihoodOf })
  const told = await readNumber(cell, marks, '单价', { ...readerOf('472'), read })
  expect(told).toMatchObject({ text: '472', isDoubtful })
})

test.each(['-2', '(2)'])('%s is more than the digit that its ink shows', async (text) => {
  const marks = write('2', 1)
  const cell = { ...around(marks), text, confidence: 1 }
  expect(await readNumber(cell, marks, '数量', readerOf('2'))).toEqual(cell)
})

test.each([0.9, 1])(
  'a colour that was read with a confidence of %d is not struck out by its own strokes',
  async (sure) => {
    const marks = [...write('6', 1, 1), ...move(write('2', 1), 30)]
    const cell = { ...around(marks), text: '杏2', confidence: sure }
    expect(await readNumber(cell, marks, '数量', readerOf('2'))).toMatchObject({ text: '杏2' })
  },
)

test.each([
  ['a cross means none', write('X', 1), 'X'],
  ['a number that was crossed out is asked about', write('26', 0.55, 2), '?'],
  ['so is one with another beside it', write('X1', 0.9), '?'],
])('reads a cross among pieces: %s', async (_name, marks, read) => {
  const reader = {
    letterHeight: HEIGHT,
    findInk: () => ({ marks: [], rules: [], lying: [] }),
    read: async () => ({
      text: 'X',
      confidence: 0.6,
      likelihoodOf: () => 0,
    }),
  }
  const { left = 0, right = 0, top = 0, bottom = 0 } = marks[0] ?? {}
  const cell = { left, right, top, bottom, text: 'X', confidence: 0.6 }
  const told = decide(await readNumber(cell, marks, 'M', reader), 'M')
  expect(told?.text).toBe(read)
})

test.each<[name: string, known: string, told: Readonly<Record<string, number>>, read?: string]>([
  ['all say the same', '26', { 26: -0.1, 28: -6 }, '26'],
  ['the ink tells of two that are as likely', '26', { 26: -0.7, 28: -0.7 }, '26'],
  ['the ink speaks for another', '28', { 28: -0.1, 26: -6 }],
  ['it was found as another', '28', { 26: -0.1, 28: -5 }, '26'],
  ['it went back', '-26', { '-26': -0.1, 126: -3 }, '-26'],
])('the number that ink most likely is: %s', async (_name, known, told, read) => {
  const likelihoodOf = (text: string) => told[text] ?? -20
  const [text = ''] = Object.keys(told).sort((a, b) => likelihoodOf(b) - likelihoodOf(a))
  const reader = {
    letterHeight: HEIGHT,
    findInk: () => ({ marks: [], rules: [], lying: [] }),
    read: async () => ({ text, confidence: 1, likelihoodOf }),
  }
  const likely = await findLikelyNumber(known, write('26', 0.9), 'pieces', reader)
  expect(likely?.isClear ? likely.text : undefined).toBe(read)
})

test.each([
  ['a 元 behind a price looks like a 2', '单价', '47元', '472'],
  ['the strokes of a 件 behind pieces look like ones', '数量', '2件', '211'],
  ['so does a tick', '数量', '2√', '21'],
])('a sign is no digit: %s', async (_name, name, text, asDigits) => {
  const marks = write(text, 0.9)
  const reader = {
    letterHeight: HEIGHT,
    findInk: () => ({ marks: [], rules: [], lying: [] }),
    read: async ({ right }: Box) => {
      const seen = marks.filter((mark) => mark.left < right - HEIGHT / 4).length
      const likelihoodOf = (other: string) => (other === asDigits.slice(0, seen) ? 0 : -20)
      return { text: asDigits.slice(0, seen), confidence: 1, likelihoodOf }
    },
  }
  const cell = { ...around(marks), text, confidence: 0.8 }
  expect(await readNumber(cell, marks, name, reader)).toMatchObject({
    text: text.slice(0, -1),
    confidence: 1,
    isDoubtful: false,
  })
})

test.each([
  ['26件', 1],
  ['21件', 0],
])('of %s only a 1 at the end may belong to the unit', async (text, confidence) => {
  const marks = write(text, 0.9)
  const cell = { ...around(marks), text, confidence: 1 }
  expect(await readNumber(cell, marks, '数量', readerOf('211'))).toMatchObject({ confidence })
})

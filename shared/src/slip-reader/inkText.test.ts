import { expect, test } from 'vitest'
import { readWords } from './inkText'

const LETTER = 20

test.each([
  ['白', 20, false],
  ['白', 44, true],
  ['米白', 44, false],
])('asks about a colour that lacks a letter: %s, %i wide', async (text, width, isDoubtful) => {
  const box = { left: 0, right: width, top: 0, bottom: LETTER }
  const read = async () => ({ text, confidence: 1, weakest: 1, likelihoodOf: () => 0 })
  const reader = { letterHeight: LETTER, read, findInk: () => ({ marks: [], rules: [] }) }
  const cell = await readWords({ ...box, text, confidence: 1 }, [box], '颜色', reader)
  expect(cell?.isDoubtful ?? false).toBe(isDoubtful)
})

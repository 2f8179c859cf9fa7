import { expect, test } from 'vitest'
import { readWords } from './inkText'
import { COLOURS, findLikelyWord, HEADERS } from './likelyWord'

const LETTER = 20

test.each([
  ['白', 20, false],
  ['白', 44, true],
  ['米白', 44, false],
])('asks about a colour that lacks a letter: %s, %i wide', async (text, width, isDoubtful) => {
  const box = { left: 0, right: width, top: 0, bottom: LETTER }
  const read = async () => ({ text, confidence: 1, weakest: 1, places: [], likelihoodOf: () => 0 })
  const reader = { letterHeight: LETTER, read, findInk: () => ({ marks: [], rules: [] }) }
  const cell = await readWords(
    { ...box, text, confidence: 1 },
    [{ ...box, cell: 0, rows: [] }],
    '颜色',
    reader,
  )
  expect(cell?.isDoubtful ?? false).toBe(isDoubtful)
})

test.each<
  [read: string, words: readonly string[], told: Readonly<Record<string, number>>, word?: string]
>([
  ['败重', HEADERS, { 败重: -1, 数量: -8 }, '数量'],
  ['IS5', HEADERS, { 155: -5, 165: -12 }, '155'],
  ['学', COLOURS, { 紫: -3, 绿: -9 }, '紫'],
  ['学', COLOURS, { 紫: -3, 绿: -4 }],
  ['谢谢', HEADERS, { 数量: -14 }],
])('%s is the word that it most likely is, if any', (text, words, told, word) => {
  const likelihoodOf = (own: string) => told[own] ?? -25
  expect(findLikelyWord({ text, likelihoodOf }, words)).toBe(word)
})

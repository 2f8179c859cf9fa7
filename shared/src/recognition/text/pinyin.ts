/** Chinese text as toneless pinyin, with v for ü. Conversion is slow: callers remember what they got. */

import { pinyin } from 'pinyin-pro'

const CJK_CHARACTER = /[\u4e00-\u9fff]/

/** Without spaces. What isn't Chinese stays as it is. */
export function tonelessPinyin(text: string): string {
  return pinyin(text, { toneType: 'none', v: true }).replace(/\s/g, '')
}

/** One syllable for each character of a Chinese text, read in its context; "" for one without pinyin. */
export function pinyinSyllables(chineseText: string): string[] {
  return pinyin(chineseText, { toneType: 'none', v: true, type: 'array' }).map(pinyinLetters)
}

export function pinyinReadings(character: string): string[] {
  const readings = pinyin(character, { toneType: 'none', v: true, type: 'array', multiple: true })
  return readings.map(pinyinLetters)
}

/** Stored pinyin may have spaces and capitals. */
export function pinyinLetters(text: string): string {
  return text.toLowerCase().replace(/[^a-z]/g, '')
}

/** Equal keys sound the same. A text without Chinese is its own sound, whatever its case. */
export const pinyinKey = rememberByText((text) =>
  (keywordContainsCjk(text) ? tonelessPinyin(text) : text).toLowerCase(),
)

export function keywordContainsCjk(text: string): boolean {
  return CJK_CHARACTER.test(text)
}

/** More than any shop has names. A server hears of all shops, and of all that people say. */
const MOST_ANSWERS = 100_000

/** Answers a pure question about a text once. */
export function rememberByText<Answer, Text extends string = string>(ask: (text: Text) => Answer) {
  const answers = new Map<Text, Answer>()
  return (text: Text): Answer => {
    const known = answers.get(text)
    if (known !== undefined) return known
    const answer = ask(text)
    if (answers.size >= MOST_ANSWERS) answers.clear()
    answers.set(text, answer)
    return answer
  }
}

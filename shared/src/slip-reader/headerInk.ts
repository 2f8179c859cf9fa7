/** Headers that the finder took for one text with their neighbours, or overlooked: single letters mostly. */

import { splitPurchaseOcrCompoundHeader } from '../recognition/slips/slipColumns'
import { around, findInk, groupMarks, type Mark, UNREAD, widen } from './ink'
import { compareWithInk } from './letterShapes'
import { findLikelyWord, HEADERS } from './likelyWord'
import type { Picture } from './picture'
import type { ReadBox, TextBlock } from './readings'
import type { Page } from './readText'
import { type Box, boundingBox } from './sheet'
import { cornersOf, type SlipGrid } from './slipGrid'
import { isKnownHeader, isOtherHeader, nameOfCounted } from './spelling'
import { readShape } from './strokes'
import { isColourHeader } from './writtenCounts'

const isHeader = (text: string) =>
  isKnownHeader(text) || isOtherHeader(text) || isColourHeader(text)

/** 蓝灰 is one colour, or two columns. */
const isPairOfColours = (text: string) => text.length > 1 && [...text].every(isColourHeader)

/** How much better the ink has to fit another size. */
const CLEARLY = 1.5
/** Beside a header. */
const SPOT = /^[.,·]|[.,·]$/
/** Of a letter's height: no letter is lower. */
const LETTER = 0.6
/** Of a letter's height, around its ink. */
const MARGIN = 0.25
/** Sizes are written wider than their columns: XL and 2XL, or 40 and 42, nearly touch. */
const CLOSENESS = [1, 0.7, 0.45] as const

/** All text of the slip, with every header a text of its own. */
export async function separateHeaders(
  picture: Picture,
  { blocks, unsure }: Pick<Page, 'blocks' | 'unsure'>,
  { sheet, head, columns }: SlipGrid,
  read: ReadBox,
): Promise<readonly TextBlock[]> {
  const letterHeight = (head.bottom - head.top) * 0.6
  const { left, right } = around(columns.map((column) => ({ ...column, ...head })))
  const { marks, rules } = findInk(picture, sheet, { ...head, left, right }, letterHeight)
  const middleOf = (box: Box) => ({ x: (box.left + box.right) / 2, y: (box.top + box.bottom) / 2 })
  const isIn = ({ x, y }: { x: number; y: number }, box: Box) =>
    x > box.left && x < box.right && y > box.top && y < box.bottom
  const headers = blocks
    .map((block) => ({ block, box: boundingBox(block.bbox.map(sheet.toSheet)) }))
    .filter(({ box }) =>
      isIn({ ...middleOf(box), x: (left + right) / 2 }, { ...head, left, right }),
    )

  const isLetter = ({ top, bottom }: Box) => bottom - top > letterHeight * LETTER
  const readGroup = async (group: Box): Promise<TextBlock> => {
    const box = widen(group, letterHeight * MARGIN)
    const found = await read(box)
    const own = marks.filter((mark) => isIn(middleOf(mark), group))
    const written = found.text.replace(SPOT, '')
    const word = isHeader(written) ? written : (findLikelyWord(found, HEADERS) ?? written)
    const text = mendSize(word, own, letterHeight)
    return { text, confidence: found.confidence, bbox: cornersOf(box, sheet) }
  }
  // 数量单价 is one column, or two.
  const mayBeJoined = (text: string) =>
    !isHeader(text) || isPairOfColours(text) || splitPurchaseOcrCompoundHeader(text) !== null
  const joined = headers.filter(({ block: { text } }) => mayBeJoined(text))
  const separate = new Map<TextBlock, readonly TextBlock[]>()
  for (const { block, box } of joined) {
    const own = marks.filter((mark) => isIn(middleOf(mark), box))
    for (const closeness of CLOSENESS) {
      // The letters of one colour stand closer together.
      if (isPairOfColours(block.text) && closeness < 0.7) break
      if (nameOfCounted(block.text) && closeness < 1) break
      const groups = groupMarks(own, letterHeight * closeness).filter(isLetter)
      if (groups.length < 2) continue
      const texts: TextBlock[] = []
      for (const group of groups) texts.push(await readGroup(group))
      if (!texts.every(({ text }) => isHeader(text))) continue
      separate.set(block, texts)
      break
    }
    if (separate.has(block) || isHeader(block.text) || own.length === 0) continue
    for (const area of [around(own), box]) {
      const whole = await readGroup(area)
      if (!isHeader(whole.text)) continue
      separate.set(block, [whole])
      break
    }
  }
  const overlooked: TextBlock[] = []
  const unread = marks.filter((mark) => !headers.some(({ box }) => isIn(middleOf(mark), box)))
  const isFree = ({ left: start, right: end }: Box) =>
    headers.every(({ box }) => end < box.left || start > box.right)
  // What is left of a ruled line would be read as an L.
  const isLine = ({ left: start, right: end }: Box) =>
    rules.length > 0 &&
    readShape(
      unread.filter((mark) => mark.left >= start && mark.right <= end),
      letterHeight,
    ) === '1'
  for (const group of groupMarks(unread, letterHeight).filter(isFree)) {
    if (isLine(group)) continue
    const block = await readGroup(group)
    // What stands below it belongs to no other column.
    if (isHeader(block.text)) overlooked.push(block)
    else if (rules.length === 0 && isLetter(group)) overlooked.push({ ...block, text: UNREAD })
  }
  // What was hardly read may stand beyond the last header that was.
  for (const { bbox } of unsure) {
    const box = boundingBox(bbox.map(sheet.toSheet))
    if (box.left < right && box.right > left) continue
    if (!isIn({ ...middleOf(box), x: (left + right) / 2 }, { ...head, left, right })) continue
    const block = await readGroup(box)
    if (isHeader(block.text)) overlooked.push(block)
  }
  // The finder's areas may reach far beyond a single letter, over the next column.
  for (const { block, box } of headers) {
    if (separate.has(block)) continue
    const own = marks.filter((mark) => isIn(middleOf(mark), box))
    if (own.length === 0) continue
    const { left, right } = widen(around(own), letterHeight * MARGIN)
    const text = mendSize(block.text, own, letterHeight)
    separate.set(block, [{ ...block, text, bbox: cornersOf({ ...box, left, right }, sheet) }])
  }
  const texts = [...blocks.flatMap((block) => separate.get(block) ?? [block]), ...overlooked]
  const boxOf = ({ bbox }: TextBlock) => boundingBox(bbox.map(sheet.toSheet))
  // 839 is the end of 38 and a 39 that was found by itself, too.
  return texts.filter(
    (own) =>
      !texts.some(
        (other) =>
          other.text.length < own.text.length &&
          own.text.endsWith(other.text) &&
          isHeader(other.text) &&
          isIn(middleOf(boxOf(other)), boxOf(own)),
      ),
  )
}

/** A 26 that was read as 24 would put all its pieces under another size. */
function mendSize(text: string, marks: readonly Mark[], letterHeight: number): string {
  // 363 has the beginning of 37 behind it; only shoes have sizes such as 235.
  if (/^[2-4]\d[1-46-9]$/.test(text)) return text.slice(0, 2)
  if (!/^[2-4]\d$/.test(text)) return text
  const fitOf = compareWithInk(marks, letterHeight)
  const sizes = [...'0123456789'].map((last) => text.slice(0, 1) + last)
  const [best = text] = sizes.sort((a, b) => fitOf(b) - fitOf(a))
  return fitOf(best) > fitOf(text) * CLEARLY ? best : text
}

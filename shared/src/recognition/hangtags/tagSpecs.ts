/** Colour and size of a hang tag, by the names that the business gives them. */

import { OCR_COLOR_TERMS, OCR_SIZE_TERMS } from '../slips/ocrDictionaries'
import type { OcrTextBlock } from './tagRows'

export interface TagSize {
  /** As printed. */
  readonly rawSizeText?: string | undefined
  /** Blank when there is none. */
  readonly sizeName: string
}

/**
 * In both resolvers, names from the caller's own list win over the built-in terms.
 */
type Names = readonly string[]

const SIZE_WORD = /尺码|码数|码号|规格|号型|size|us|eu|uk|cm|mm/i
const OTHER_NUMBER = new RegExp(
  [
    '货号|款号|商品编号|条形码|条码|二维码|价格|零售价|售价|金额|电话|热线|地址|执行标准|安全类别|标准',
    '生产日期|保质期|检验|合格|RMB|[¥￥]|\\d{4}[/.年]\\d{1,2}',
  ].join('|'),
  'i',
)

/** 170/92A is the size 170, and XL(175/96A) is XL. */
export function normalizeHangtagSizeText(text: string): string {
  // Full-width brackets become ASCII ones first, because withoutBrackets only looks for those.
  // White space goes last, so "170 / 92 A" is read as 170/92A.
  const size = withoutBrackets(text.trim().replaceAll('（', '(').replaceAll('）', ')')).replace(
    /\s/g,
    '',
  )
  if (!size.includes('/')) return size
  const height = /^(\d{2,3})\/\d{2,3}[A-Z]?$/i.exec(size)?.[1]
  if (height) return height
  // M/170/88A starts with letters and holds a pair of numbers, so it becomes M. S/M has no such
  // pair and stays whole, while 38/M falls through to the last line and gives 38.
  const letters = /^(?:\d+[A-Z]{1,6}|[A-Z]{1,6}(?:-\d+)?)/i.exec(size)?.[0]
  if (letters && /\d{2,3}\/\d{2,3}[A-Z]?/i.test(size)) return letters
  return /^(\d+)\//.exec(size)?.[1] ?? size
}

export function resolveOcrSize(
  labelled: string | undefined,
  blocks: readonly OcrTextBlock[],
  ownNames: Names,
): TagSize {
  // A labelled size ends the search, even when neither list knows it.
  if (labelled) return { rawSizeText: labelled, sizeName: normalizeHangtagSizeText(labelled) }
  const own = indexSizes(ownNames)
  const known = indexSizes(OCR_SIZE_TERMS)
  const found = blocks.flatMap(({ text }) =>
    (text.match(/[A-Za-z\d./]+/g) ?? []).flatMap((token) => {
      // Tokens and list entries go through the same key, so xl finds XL, and the result is spelled
      // as in the list.
      const key = sizeKey(token)
      const sizeName = own.get(key) ?? known.get(key)
      const rank = sizeName && rankSize(token, text, own.has(key))
      // Rank 0 is the best one and falsy, so it has to be compared with undefined.
      return sizeName && rank !== undefined ? [{ rawSizeText: token, sizeName, rank }] : []
    }),
  )
  // With equal rank the longer token wins, so XL beats L. After that the order of the blocks
  // decides, because the sort is stable.
  const [best] = found.sort(
    (a, b) => Number(a.rank) - Number(b.rank) || b.rawSizeText.length - a.rawSizeText.length,
  )
  return best ? { rawSizeText: best.rawSizeText, sizeName: best.sizeName } : { sizeName: '' }
}

export function resolveOcrColor(
  labelled: string | undefined,
  blocks: readonly OcrTextBlock[],
  ownNames: Names,
): string | undefined {
  const indexes = [indexColors(ownNames), indexColors(OCR_COLOR_TERMS)]
  const color = withoutSpaces(labelled ?? '')
  if (labelled !== undefined) {
    // A labelled colour is looked up as printed and with 色 added or removed. If no list has it,
    // the printed text itself is returned; a blank label gives undefined without searching the
    // blocks.
    const keys = [color, otherSpelling(color)]
    const known = indexes.flatMap((index) => keys.map((key) => index.get(key)))
    return known.find((name) => name !== undefined) ?? (color || undefined)
  }
  const texts = blocks.map(({ text }) => withoutSpaces(text))
  // Longer keys are tried first, so that 深藏青 isn't taken for 藏青. Sorting happens within each
  // index, which keeps even a short own name ahead of a long built-in term.
  return indexes
    .flatMap((index) => [...index].sort(([a], [b]) => b.length - a.length))
    .find(([key]) => texts.some((text) => text.includes(key)))?.[1]
}

/**
 * Each pass removes the innermost pairs: L((a)b) becomes L(b), then L. A bracket without a partner
 * stays, and unchanged text ends the recursion.
 */
function withoutBrackets(text: string): string {
  const shorter = text.replace(/\([^()]*\)/g, '').trim()
  return shorter === text ? text : withoutBrackets(shorter)
}

function sizeKey(name: string): string {
  return normalizeHangtagSizeText(name).toUpperCase()
}

function indexSizes(names: Names): ReadonlyMap<string, string> {
  const index = new Map<string, string>()
  for (const name of names) {
    const key = sizeKey(name)
    // Of two names with the same key the first is kept. Blank keys are left out.
    if (key && !index.has(key)) index.set(key, normalizeHangtagSizeText(name))
  }
  return index
}

/** The lower, the likelier it is a size; undefined for a number that is something else. */
function rankSize(token: string, text: string, isOwn: boolean): number | undefined {
  if (SIZE_WORD.test(text)) return 0
  if (!/^\d+(?:\.\d+)?$/.test(token)) return 1
  // A bare 38 beside 零售价 is dropped, unless 38 is one of the own sizes.
  return isOwn || !OTHER_NUMBER.test(text) ? 2 : undefined
}

/** Tags say 藏青 where the business says 藏青色, and the other way round. */
function indexColors(names: Names): ReadonlyMap<string, string> {
  const distinct = [...new Set(names.map((name) => name.trim()).filter(Boolean))]
  return new Map(
    distinct.flatMap((name) => [
      [name, name],
      [otherSpelling(name), name],
    ]),
  )
}

function otherSpelling(color: string): string {
  // A lone 色 isn't cut, since the empty key would be found in every text.
  return color.endsWith('色') && color.length > 1 ? color.slice(0, -1) : `${color}色`
}

function withoutSpaces(text: string): string {
  return text.replace(/\s/g, '')
}

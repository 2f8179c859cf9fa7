/** What the user has to compare with the paper: it was hardly read, or is unlike the rest of the slip. */

import { compareSizeNamesForDisplay } from '../../catalog/matrix/skuBreakdown'
import { parseHandwrittenPrice } from '../../recognition/slips/handwrittenNumbers'
import type { SlipDoubt } from '../../recognition/slips/ocrTable'
import {
  isPurchaseOcrSizeMatrixHeader,
  normalizePurchaseOcrTableHeader,
} from '../../recognition/slips/slipColumns'
import { isOfNumbers } from '../../recognition/slips/slipFields'
import { hasCode } from '../../recognition/slips/slipLines'
import { addsUp } from '../cells/lineSums'
import { readStrokes } from '../ink/strokes'
import { median } from '../page/median'
import { findUsualForm, formOf, toAscii } from './spelling'

export type Doubt = Omit<SlipDoubt, 'row'>

interface Cell {
  readonly text: string
  readonly isDoubtful?: boolean
}

export function unclear(header: string, text: string): Doubt {
  return { header, text, reason: 'unclear' }
}

const CODE_AND_NAME: readonly string[] = ['款号', '名称']

/** Those of each row. `headers` are spelled as they are meant. */
export function findDoubts(
  headers: readonly string[],
  rows: readonly (readonly (Cell | undefined)[])[],
): readonly (readonly Doubt[])[] {
  const names = headers.map(normalizePurchaseOcrTableHeader)
  const lines = rows.map((row) =>
    readStrokes(
      headers.map((_, column) => toAscii(row[column]?.text ?? '')),
      names,
    ),
  )
  const oddSizes = findOddSizes(headers.filter(isPurchaseOcrSizeMatrixHeader))
  const hasBoth = CODE_AND_NAME.every((name) => names.includes(name))
  const odd = names.map((name, column) =>
    findOddTexts(
      name,
      lines.map((line) => line[column] ?? ''),
    ),
  )
  return lines.map((line, row) => {
    const isRight = addsUp(line, names) === true
    return headers.flatMap((header, column): readonly Doubt[] => {
      const text = line[column] ?? ''
      if (text === '' || header === '序') return []
      const isProven = isRight && isOfNumbers(header)
      if (rows[row]?.[column]?.isDoubtful && !isProven) return [unclear(header, text)]
      if (oddSizes.has(header)) return [{ header: '尺码', text: header, reason: 'unusual' }]
      // What belongs to two columns was found as one text.
      const isJoined = hasBoth && CODE_AND_NAME.includes(names[column] ?? '') && isCodeAndName(text)
      const isOdd = isJoined || (odd[column]?.has(text) && !isProven)
      return isOdd ? [{ header, text, reason: 'unusual' }] : []
    })
  })
}

function isCodeAndName(text: string): boolean {
  return hasCode(text) && /\p{Script=Han}/u.test(text)
}

/** Codes are of one form, and prices of one kind: `texts` are those of the column. */
function findOddTexts(name: string, texts: readonly string[]): ReadonlySet<string> {
  if (name === '单价') return new Set(texts.filter((text) => isOddPrice(text, texts)))
  if (name !== '款号') return new Set()
  const usual = findUsualForm(texts)
  return new Set(texts.filter((text) => usual && hasCode(text) && formOf(text) !== usual))
}

/** Sizes rise: of 36, 27 and 28 the first is wrong, since the others do without it. Of two XL either may be. */
function findOddSizes(sizes: readonly string[]): ReadonlySet<string> {
  const areRising = (own: readonly string[]) =>
    own.length > 1 &&
    own.slice(1).every((size, at) => compareSizeNamesForDisplay(own[at] ?? '', size) < 0)
  const isOdd = (_: string, at: number) => areRising(sizes.filter((_, other) => other !== at))
  return new Set(areRising(sizes) ? [] : sizes.filter(isOdd))
}

/** How many times the usual price of a slip something hardly costs. */
const DEAR = 5

/** 895 among prices below a hundred was 89⁵, and 466.8 was ¥66.8. */
function isOddPrice(text: string, texts: readonly string[]): boolean {
  const price = parseHandwrittenPrice(text) ?? 0
  const others = texts
    .filter((own) => own !== text)
    .flatMap((own) => parseHandwrittenPrice(own) ?? [])
  return others.length > 1 && price >= 100 && price > median(others) * DEAR
}

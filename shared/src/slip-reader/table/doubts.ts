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
import { groupBy } from '../../records/groupBy'
import { addsUp } from '../cells/lineSums'
import { median } from '../page/median'
import { toAscii } from './spelling'

export type Doubt = Omit<SlipDoubt, 'row'>

interface Cell {
  readonly text: string
  readonly isDoubtful?: boolean
}

export function unclear(header: string, text: string): Doubt {
  return { header, text, reason: 'unclear' }
}

/** Those of each row. `headers` are spelled as they are meant. */
export function findDoubts(
  headers: readonly string[],
  rows: readonly (readonly (Cell | undefined)[])[],
): readonly (readonly Doubt[])[] {
  const names = headers.map(normalizePurchaseOcrTableHeader)
  const lines = rows.map((row) => headers.map((_, column) => toAscii(row[column]?.text ?? '')))
  const oddSizes = findOddSizes(headers.filter(isPurchaseOcrSizeMatrixHeader))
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
      if (rows[row]?.[column]?.isDoubtful) return [unclear(header, text)]
      if (oddSizes.has(header)) return [{ header: '尺码', text: header, reason: 'unusual' }]
      const isOdd = odd[column]?.has(text) && !(isRight && isOfNumbers(header))
      return isOdd ? [{ header, text, reason: 'unusual' }] : []
    })
  })
}

/** Codes are of one form, prices of one kind, and names have no code: `texts` are those of the column. */
function findOddTexts(name: string, texts: readonly string[]): ReadonlySet<string> {
  if (name === '单价') return new Set(texts.filter((text) => isOddPrice(text, texts)))
  if (name !== '款号' && name !== '名称') return new Set()
  // Charges and sums stand below the codes.
  const own = [...new Set(texts.filter(name === '款号' ? hasCode : Boolean))]
  const forms = [...groupBy(own, formOf).values()].sort((a, b) => b.length - a.length)
  const [usual = [], ...others] = forms
  const isUsual = usual.length >= FEWEST_ALIKE && usual.length >= own.length * MOST
  return new Set(isUsual ? others.flat() : [])
}

/** Codes of one form: fewer may be so by chance. Of all codes, where some are of another. */
const FEWEST_ALIKE = 3
const MOST = 2 / 3

function formOf(text: string): string {
  if (!hasCode(text)) return ''
  return text
    .replace(/\p{Script=Han}/gu, '')
    .replace(/[A-Z]/gi, 'A')
    .replace(/\d/g, '0')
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

/** Grades how well a product code answers the parts of a search keyword, for the order of the results. */

import { CODE_SEPARATOR } from '../../catalog/codes/codes'
import { pinyinInitials } from '../text/cjkMatch'
import { isExactSalesProductKeywordMatch } from '../text/exactCode'
import { codeContainsItemNo } from '../text/itemNumbers'
import { keywordContainsCjk, pinyinKey } from '../text/pinyin'
import type { ProductSearchIntent } from './searchIntent'

/** The larger the tier, the better; 0 is no match. */
export interface ProductSearchIntentMatch {
  readonly hTier: number
  readonly nLiteralTier: number
  readonly nPinyinTier: number
  readonly hReason: string
  readonly nLiteralReason: string
  readonly nPinyinReason: string
}

const CODE_GRADES = ['none', 'inside', 'start', 'part', 'style'] as const
const NAME_GRADES = ['none', 'some', 'all', 'name'] as const

type CodeGrade = (typeof CODE_GRADES)[number]
type NameGrade = (typeof NAME_GRADES)[number]

export function analyzeProductSearchIntentMatch(
  { hProbe, nTerms }: ProductSearchIntent,
  productCode: string,
): ProductSearchIntentMatch {
  const terms = nTerms.map(({ value }) => value)
  const h = gradeCode(hProbe, productCode)
  const nLiteral = gradeAsWritten(terms, productCode)
  const nPinyin = gradeBySound(terms, productCode)
  return {
    hTier: CODE_GRADES.indexOf(h),
    nLiteralTier: NAME_GRADES.indexOf(nLiteral),
    nPinyinTier: NAME_GRADES.indexOf(nPinyin),
    hReason: `h=${h}`,
    nLiteralReason: `nLiteral=${nLiteral}`,
    nPinyinReason: `nPinyin=${nPinyin}`,
  }
}

/** For K31 the styles K31 come first, then codes with a part K31, then K318, then AK31. */
function gradeCode(hProbe: string, productCode: string): CodeGrade {
  const probe = hProbe.toUpperCase()
  const code = productCode.toUpperCase()
  if (isExactSalesProductKeywordMatch(probe, code)) return 'style'
  if (probe === '' || !code.includes(probe)) return 'none'
  if (codeContainsItemNo(code, probe, 'token')) return 'part'
  return code.startsWith(probe) ? 'start' : 'inside'
}

function gradeAsWritten(terms: readonly string[], productCode: string): NameGrade {
  return gradeName(
    terms.map((term) => term.toLowerCase()),
    productCode.toLowerCase(),
  )
}

/** Typed in a hurry, 连衣裙 is lianyiqun or lyq. */
function gradeBySound(terms: readonly string[], productCode: string): NameGrade {
  if (terms.length === 0) return 'none'
  const sounds = terms.map(pinyinKey)
  const grade = gradeName(sounds, pinyinKey(productCode))
  if (grade !== 'none' || terms.some(keywordContainsCjk)) return grade
  return gradeName(sounds, pinyinInitials(productCode))
}

function gradeName(terms: readonly string[], code: string): NameGrade {
  const found = terms.filter((term) => code.includes(term))
  if (found.length === 0) return 'none'
  if (found.length < terms.length) return 'some'
  return code.split(CODE_SEPARATOR).includes(terms.join('')) ? 'name' : 'all'
}

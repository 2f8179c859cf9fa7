/** When a keyword names a product code so exactly that nobody needs to be asked. */

import { parseProductCode } from '../../catalog/codes/codes'
import { keywordContainsCjk, rememberByText } from './pinyin'
import { canonicalizeProductCodeIdentityKey } from './productIdentity'

type MaybeText = string | null | undefined

export interface CodedProduct {
  readonly code: MaybeText
}

/** One search compares each of its products several times. */
const rememberedKeyOf = rememberByText(canonicalizeProductCodeIdentityKey)

export function isWholeProductCodeExactMatch(keyword: MaybeText, productCode: MaybeText): boolean {
  const key = keyOf(keyword)
  return key !== '' && key === keyOf(productCode)
}

/** At the counter people say the style number alone: K12 for K12__连衣裙. */
export function isExactSalesProductKeywordMatch(
  keyword: MaybeText,
  productCode: MaybeText,
): boolean {
  const key = keyOf(keyword)
  return key !== '' && key === primaryProductCode(productCode)
}

/** None when another product's code begins like the keyword: with K12 and K123, somebody must choose. */
export function findUnambiguousExactProductMatch<Product extends CodedProduct>(
  keyword: MaybeText,
  matches: readonly Product[],
): Product | undefined {
  const whole = matches.filter(({ code }) => isWholeProductCodeExactMatch(keyword, code))
  const byStyleNumber = ({ code }: Product) => isExactSalesProductKeywordMatch(keyword, code)
  const [match, ...others] = whole.length > 0 ? whole : matches.filter(byStyleNumber)
  if (!match || others.length > 0) return undefined
  const hasCompetitor = matches.some(
    (other) => other !== match && !byStyleNumber(other) && isLiteralCompetitor(keyword, other.code),
  )
  return hasCompetitor ? undefined : match
}

/** The only match of a style number is taken although its code goes on; a Chinese name must fit exactly. */
export function findAutoResolvableProductMatch<Product extends CodedProduct>(
  keyword: MaybeText,
  matches: readonly Product[],
): Product | undefined {
  const exact = findUnambiguousExactProductMatch(keyword, matches)
  if (exact) return exact
  return matches.length === 1 && isSalesProductCodeKeyword(keyword) ? matches[0] : undefined
}

function isSalesProductCodeKeyword(keyword: MaybeText): boolean {
  const key = keyOf(keyword)
  return key !== '' && !keywordContainsCjk(key)
}

/** Read from the key, where K12/连衣裙 and K12 连衣裙 have the separator too. */
function primaryProductCode(productCode: MaybeText): string {
  return parseProductCode(keyOf(productCode)).primary
}

function isLiteralCompetitor(keyword: MaybeText, productCode: MaybeText): boolean {
  const key = keyOf(keyword)
  const literals = [primaryProductCode(productCode), keyOf(productCode)]
  const resembles = keywordContainsCjk(key)
    ? (literal: string) => literal.includes(key) || key.includes(literal)
    : (literal: string) => literal.startsWith(key) || key.startsWith(literal)
  return literals.some((literal) => literal !== '' && resembles(literal))
}

function keyOf(text: MaybeText): string {
  return rememberedKeyOf(text ?? '')
}
